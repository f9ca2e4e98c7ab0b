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

    /// <summary>In 1 / TurnSpeed seconds, the blade makes about two thirds of its turn to a marble.</summary>
    private const float TurnSpeed = 12;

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
            [.. WalkPath(Variable<float>("idle speed"), Variable<bool>("patrol")), Sparks(false), WatchForEnemy("idle radius")]);
        var notice = State("Notice", [.. Alert("!", Color.Rgb(0xFF3333)), Spin(AngrySpin), LocateEnemy(), FaceEnemy(true)]);
        var chase = State("Chase",
            Spin(AngrySpin),
            WatchForEnemy("agro radius"),
            LocateEnemy(),
            Pursue(Variable<float>("agro speed"), Variable<float>("rotate speed"), Variable<float>("max slope")),
            new StayOnGround());
        var aim = State("Aim", Spin(FuriousSpin), Sparks(true), LocateEnemy(), FaceEnemy(Variable<bool>("track")));
        var warn = State("Warn",
            [Spin(FuriousSpin), .. FindLane(), new StayOnGround(), new Hold<bool>(Variable<bool>("warning"), true), RepeatRevSound()]);
        var dash = State("Dash", [Spin(FuriousSpin), Play(dashSound), .. PrepareDash(), playDash]);
        var rest = State("Rest", Spin(TiredSpin), Sparks(false), new AnimationDelay { Delay = restTime }, new StayOnGround());

        notice.After(NoticeTime, chase);
        chase.When(HasLostEnemy, patrol).When(new CheckDistanceToLocation { checkTarget = Location, distance = AttackReach(1) }, aim);
        aim.After(AimTime, warn);
        warn.When(() => Lane.Value.Count == 0, rest).After(WarningTime, dash);
        dash.When(() => !playDash.IsRunning, rest);
        rest.After(restTime, chase);
        return patrol.When(SeesEnemy, notice);
    }

    /// <summary>A multiple of the attack distance. It is 0 for a blade without an attack speed, which only chases.</summary>
    private Parameter<float> AttackReach(float times) =>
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

    /// <summary>Turns the blade to where the marble will be, and finds how far it can dash in that direction.</summary>
    private ActionTask[] FindLane()
    {
        var from = Variable<Vector3>("from");
        var ahead = Variable<Vector3>("ahead");
        var to = Variable<Vector3>("to");
        var preyBody = Parameter<Rigidbody?>.From(() => Enemy.Value?.GetComponent<Rigidbody>());
        return
        [
            new PredictDirection { Predict = Variable<bool>("predict"), Target = preyBody, Delay = WarningTime, AttackSpeed = AttackSpeed },
            new GetPosition { SavePosition = from },
            new GetForwardVector { SaveVector = ahead, flat = true },
            new GetPointInDirection { From = from, Direction = ahead, Distance = AttackReach(2), ResultPoint = to },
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

    /// <summary>Makes the tween that will move the blade along its lane at the attack speed.</summary>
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
