using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Objects;

/// <summary>A saw blade patrols, notices a marble, drives up to it, takes aim, shows its lane, dashes along it and rests.</summary>
public sealed class SawBladeGraph : EnemyGraph
{
    private const float NoticeTime = 0.5f, AimTime = 0.3f, WarningTime = 0.55f;
    private const float AngrySpin = 1100, FuriousSpin = 1700, TiredSpin = 200;

    /// <summary>How fast the blade turns to face a marble. Higher is faster.</summary>
    private const float TurnSpeed = 12;

    /// <summary>Longest dash, as a multiple of the attack distance.</summary>
    private const float MaxDash = 2;

    /// <summary>Set by the template.</summary>
    public ParticleSystem sparks = null!;
    public AudioClip revSound = null!;
    public AudioClip dashSound = null!;

    private Variable<float> AttackSpeed => Variable<float>("attack speed");
    private Variable<List<Vector3>> Lane => Variable<List<Vector3>>("lane");

    /// <summary>Builds the states and the conditions that lead from one to the next. Returns the first state.</summary>
    protected override State Build()
    {
        var restTime = Variable<float>("rest time");
        var playDash = new PlayTween(Variable<Tween?>("dash"));
        var patrol = State("Patrol",
        [
            .. WalkPath(Variable<float>("idle speed"), backAndForth: Variable<bool>("patrol")),
            Sparks(on: false),
            WatchForEnemy("idle radius"),
        ]);
        var notice = State("Notice", [.. Alert("!", Color.Rgb(0xFF3333)), Spin(AngrySpin), LocateEnemy(), FaceEnemy(isTurning: true)]);
        var chase = State("Chase",
            Spin(AngrySpin),
            WatchForEnemy("agro radius"),
            LocateEnemy(),
            Pursue(Variable<float>("agro speed"), Variable<float>("rotate speed"), Variable<float>("max slope")),
            new StayOnGround());
        var aim = State("Aim", Spin(FuriousSpin), Sparks(on: true), LocateEnemy(), FaceEnemy(isTurning: Variable<bool>("track")));
        var warn = State("Warn",
        [
            Spin(FuriousSpin),
            .. AimAndFindLane(),
            new StayOnGround(),
            new Hold<bool>(Variable<bool>("warning"), true),
            RepeatRevSound(),
        ]);
        var dash = State("Dash", [Spin(FuriousSpin), Play(dashSound), .. PrepareDash(), playDash]);

        // AnimationDelay sets the rest time, after which the blade chases again.
        var rest = State("Rest", Spin(TiredSpin), Sparks(on: false), new AnimationDelay { Delay = restTime }, new StayOnGround());
        var isInReach = new CheckDistanceToLocation { checkTarget = Location, distance = AttackDistance(times: 1) };

        notice.After(NoticeTime, chase);
        chase.When(HasLostEnemy, patrol).When(isInReach, aim);
        aim.After(AimTime, warn);
        warn.When(() => Lane.Value.Count == 0, rest).After(WarningTime, dash);
        dash.When(() => !playDash.IsRunning, rest);
        rest.After(restTime, chase);
        return patrol.When(SeesEnemy, notice);
    }

    /// <summary>Returns a multiple of the attack distance, or 0 for a blade without an attack speed, which never attacks.</summary>
    private Parameter<float> AttackDistance(float times) =>
        Parameter<float>.From(() => AttackSpeed.Value > 0 ? Blackboard.Get<float>("attack distance") * times : 0);

    private ActionTask Spin(float speed) => new Hold<float>(Variable<float>("spin speed"), speed);

    private ActionTask Sparks(bool on) => new EnableParticleEmission { Agent = sparks, enabled = on };

    private ActionTask FaceEnemy(Parameter<bool> isTurning) => new RotateTowardsPosition
    {
        target = Location,
        speed = Parameter<float>.From(() => isTurning.Value ? TurnSpeed : 0),
        flat = true,
        continuous = true,
    };

    private ActionTask RepeatRevSound() => new RepeatAudioWitchChannel
    {
        audioClip = revSound,
        audioMixerGroup = SoundManager.Instance?.EffectsGroup,
        volume = 0.6f,
        repeatTime = WarningTime / 2,
    };

    /// <summary>Turns the blade to where the marble will be, and finds the path along which it can dash in that direction.</summary>
    private ActionTask[] AimAndFindLane()
    {
        var from = Variable<Vector3>("from");
        var ahead = Variable<Vector3>("ahead");
        var to = Variable<Vector3>("to");
        var predicts = Variable<bool>("predict");
        var enemyBody = Parameter<Rigidbody?>.From(() => Enemy.Value?.GetComponent<Rigidbody>());
        return
        [
            // This turns the blade, so that "ahead" is the direction of the dash.
            new PredictDirection { Predict = predicts, Target = enemyBody, Delay = WarningTime, AttackSpeed = AttackSpeed },
            new GetPosition { SavePosition = from },
            new GetForwardVector { SaveVector = ahead, flat = true },
            new GetPointInDirection { From = from, Direction = ahead, Distance = AttackDistance(times: MaxDash), ResultPoint = to },
            new RaycastPath
            {
                From = from,
                To = to,
                MaxSlope = Variable<float>("max slope"),
                Mask = StayOnGround.Ground,
                EdgeOffset = Variable<float>("edge offset"),
                Path = Lane,
            },
        ];
    }

    /// <summary>Creates the tween that moves the blade along its lane at the attack speed.</summary>
    private ActionTask[] PrepareDash()
    {
        var length = Parameter<float>.From(() => Lane.Value[0].Distance(Lane.Value[^1]));
        var duration = Variable<float>("dash time");
        return
        [
            new Divide { first = length, second = AttackSpeed, result = duration },
            new CreateMovementOnPathTween { Path = Lane, Duration = duration, CreatedTween = Variable<Tween?>("dash") },
        ];
    }
}
