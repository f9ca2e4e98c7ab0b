using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Objects;

public sealed partial class Catapult
{
    private const float SwooshVolume = 0.75f;

    /// <summary>Limits for the values from a level, so that no ball is held forever or thrown absurdly fast.</summary>
    private const float MaxPhaseTime = 30, MaxThrowSpeed = 1000;

    /// <summary>Within this distance of the cup, a thrown ball could hit the balls that wait for their turn.</summary>
    private const float QueueRadius = 1.1f;

    private readonly List<(GameEntity Ball, double EnterTime)> waiting = [];

    /// <summary>The ball that the arm carries. Null after its release.</summary>
    private GameEntity? player;

    /// <summary>The ball that was caught last. Kept until the arm reloads, so that the cup doesn't catch a thrown ball again.</summary>
    private GameEntity? lastCaught;

    /// <summary>A thrown ball whose collisions are off until it has flown past the waiting balls. Otherwise null.</summary>
    private (Rigidbody Body, Vector3 ReleasePosition)? justThrown;
    private AudioSource? springLoadSound;

    /// <summary>Where the ball was caught, relative to the cup's position and rotation.</summary>
    private Vector3 catchPosition;

    /// <summary>Physics steps since the current phase began.</summary>
    private int steps;

    /// <summary>The phases of a throw in their order. After Reloading, the catapult is Ready again.</summary>
    public enum Phase { Ready, Catching, Swinging, Resting, Reloading }

    public Phase CurrentPhase { get; private set; }

    /// <summary>Raised when a phase begins.</summary>
    public event Action<Phase>? OnPhase;

    protected override void Awake()
    {
        var volume = cup.GetOrAddComponent<TriggerCallback>();
        volume.OnEnter += AddToQueue;
        volume.OnExit += other => RemoveFromQueue(other.GetComponent<GameEntity>());
    }

    private void AddToQueue(Collider other)
    {
        if (other.GetComponent<GameEntity>() is not { } ball || ball == lastCaught) return;
        RemoveFromQueue(ball);
        waiting.Add((ball, Clock.Time));
    }

    private void RemoveFromQueue(GameEntity? ball)
    {
        for (var i = waiting.Count - 1; i >= 0; i--)
            if (ReferenceEquals(waiting[i].Ball, ball)) waiting.RemoveAt(i);
    }

    /// <summary>Updates the queue of waiting balls, and advances the current throw by one step.</summary>
    protected override void PhysicsStep()
    {
        // Remove balls that broke or were teleported away, which raises no exit event. Also remove those that have waited longer than the
        // author allows.
        for (var i = waiting.Count - 1; i >= 0; i--)
        {
            var (ball, enterTime) = waiting[i];
            var isGone = ball is not { Running: true, Alive: true };
            var hasWaitedTooLong = Clock.Time > enterTime + SettleTime;
            if (isGone || hasWaitedTooLong) waiting.RemoveAt(i);
        }

        if (justThrown is { } thrown)
        {
            var (body, releasePosition) = thrown;
            var isPassingQueue = body.Running && body.Velocity.y > 0 && body.Position.Distance(releasePosition) < QueueRadius;
            if (!isPassingQueue) RestoreCollisionsOfThrownBall();
        }

        if (CurrentPhase != Phase.Ready) Advance();
        else if (waiting.Count > 0) Catch(waiting[0].Ball);
    }

    /// <summary>Takes a waiting ball into the cup. From now on it moves with the arm until it is thrown.</summary>
    private void Catch(GameEntity ball)
    {
        RemoveFromQueue(ball);
        if (ball.GetComponent<Rigidbody>() is not { IsKinematic: false } body) return;

        RestoreCollisionsOfThrownBall();
        player = ball;
        lastCaught = ball;
        catchPosition = cup.Rotation.Inverse * (body.Position - cup.Position);
        body.IsKinematic = true;

        // Nothing can stop a kinematic body, so it would sweep the other balls off the track.
        body.DetectCollisions = false;
        ball.OnEntityKilled += LetGo;
        ball.OnEntityRevived += LetGo;
        cup.GetComponent<MeshCollider>()?.Enabled = false;
        TemplateRegistry.Create(trailPrefab).GetComponent<CatapultTrail>()!.Follow(ball);
        Utils.PlayEffect(swoosh, Transform.Position, SwooshVolume);
        Begin(Phase.Catching);
    }

    /// <summary>Moves the arm and the ball by one physics step, and begins the next phase when the current one is over.</summary>
    private void Advance()
    {
        var duration = CurrentPhase switch
        {
            Phase.Catching => FireWait,
            Phase.Swinging => FireTime,
            Phase.Resting => ReloadWait,
            _ => ReloadTime, // Reloading
        };
        var phaseSteps = MathF.Round(Math.Clamp(duration, Clock.StepLength, MaxPhaseTime) / Clock.StepLength);
        steps++;
        var progress = MathF.Min(1, steps / phaseSteps);

        // 0 while the arm lies down, 1 at the end of its swing.
        var swing = CurrentPhase switch
        {
            Phase.Catching => 0,
            Phase.Swinging => Ease.InCubic.Evaluate(progress),
            Phase.Resting => 1,
            _ => 1 - progress, // Reloading
        };

        // A level file may contain an angle of several turns.
        var fullAngle = Angle % 360;
        handle.LocalRotation = Quaternion.Euler(fullAngle * swing, 0, 0);

        // Every ball first slides into the middle of the cup, so that all balls fly the same way.
        var offset = CurrentPhase == Phase.Catching ? catchPosition * (1 - Ease.OutCubic.Evaluate(progress)) : Vector3.Zero;
        if (player is not null) KeepInCup(offset);
        if (progress < 1) return;

        if (CurrentPhase == Phase.Swinging) Release(cup.Up * Math.Clamp(Force, -MaxThrowSpeed, MaxThrowSpeed));
        Begin(CurrentPhase switch
        {
            Phase.Catching => Phase.Swinging,
            Phase.Swinging => Phase.Resting,
            Phase.Resting => Phase.Reloading,
            _ => Phase.Ready,
        });
    }

    /// <summary>Moves the ball with the cup. If it were a child of the arm, it would be stretched, hidden and destroyed with it.</summary>
    private void KeepInCup(Vector3 offset)
    {
        if (player!.Running) player.Transform.Position = cup.Position + cup.Rotation * offset;
        else LetGo();
    }

    /// <summary>Begins a phase of the throw, with its sound.</summary>
    private void Begin(Phase phase)
    {
        CurrentPhase = phase;
        steps = 0;

        // From now on, the cup may catch the same ball again. OnDisable skips the reloading, so this is also done for Ready.
        if (phase is Phase.Reloading or Phase.Ready) lastCaught = null;
        if (phase == Phase.Reloading)
            springLoadSound = Utils.PlayClipAtPoint3D(springload, Transform.Position, 1, SoundManager.Instance?.EffectsGroup, loop: true);
        if (phase == Phase.Ready)
        {
            // Catch() has disabled this collider.
            cup.GetComponent<MeshCollider>()?.Enabled = true;
            DestroyLater(springLoadSound?.SceneObject);
        }

        OnPhase?.Invoke(phase);
    }

    private void LetGo(Vector3 force) => LetGo();

    private void LetGo() => Release(Vector3.Zero);

    private void Release(Vector3 velocity)
    {
        if (player is not { } ball) return;
        player = null;
        ball.OnEntityKilled -= LetGo;
        ball.OnEntityRevived -= LetGo;
        if (ball.GetComponent<Rigidbody>() is not { IsAlive: true } body) return;
        body.IsKinematic = false;
        body.Velocity = velocity;

        // The ball's collisions have been off since it was caught. They stay off while it flies up past waiting balls that it could hit.
        justThrown = (body, body.Position);
        if (velocity.y <= 0 || !Casts.OverlapSphere(body.Position, QueueRadius).Exists(IsOtherBall)) RestoreCollisionsOfThrownBall();

        bool IsOtherBall(Collider other) => other.GetComponent<GameEntity>() is { } found && found != ball;
    }

    private void RestoreCollisionsOfThrownBall()
    {
        if (justThrown is { Body: { IsAlive: true } body }) body.DetectCollisions = true;
        justThrown = null;
    }

    protected override void OnDisable()
    {
        LetGo();
        RestoreCollisionsOfThrownBall();
        waiting.Clear();
        if (CurrentPhase == Phase.Ready) return;
        handle.LocalRotation = Quaternion.Identity;
        Begin(Phase.Ready);
    }
}
