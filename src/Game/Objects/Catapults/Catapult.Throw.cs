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
    private GameEntity? player;

    /// <summary>The ball of the current throw. Kept for a while after the release, so that the cup doesn't catch the ball again.</summary>
    private GameEntity? caught;

    /// <summary>A thrown ball whose collisions are off until it is clear of the waiting balls, and where it was released.</summary>
    private (Rigidbody Body, Vector3 From)? leaving;
    private AudioSource? springLoadSound;

    /// <summary>Where the ball was caught, relative to the cup.</summary>
    private Vector3 caughtAt;

    /// <summary>The physics steps since the current phase began.</summary>
    private int steps;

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
        if (other.GetComponent<GameEntity>() is not { } ball || ball == caught) return;
        RemoveFromQueue(ball);
        waiting.Add((ball, Clock.Time));
    }

    private void RemoveFromQueue(GameEntity? ball)
    {
        for (var i = waiting.Count - 1; i >= 0; i--)
            if (ReferenceEquals(waiting[i].Ball, ball)) waiting.RemoveAt(i);
    }

    /// <summary>Forgets balls that no longer wait, and moves the throw on by one step.</summary>
    protected override void PhysicsStep()
    {
        // No exit event comes for a ball that breaks or is teleported away while it waits in the cup.
        for (var i = waiting.Count - 1; i >= 0; i--)
        {
            var (ball, enterTime) = waiting[i];
            if (ball is not { Running: true, Alive: true } || Clock.Time > enterTime + SettleTime) waiting.RemoveAt(i);
        }

        if (leaving is { } thrown)
        {
            var (body, from) = thrown;
            var isOnItsWayUp = body.Running && body.Velocity.y > 0 && body.Position.Distance(from) < QueueRadius;
            if (!isOnItsWayUp) RestoreCollisions();
        }

        if (CurrentPhase != Phase.Ready) Advance();
        else if (waiting.Count > 0) Catch(waiting[0].Ball);
    }

    /// <summary>Takes a waiting ball into the cup. From now on it moves with the arm until it is thrown.</summary>
    private void Catch(GameEntity ball)
    {
        RemoveFromQueue(ball);
        if (ball.GetComponent<Rigidbody>() is not { IsKinematic: false } body) return;

        RestoreCollisions();
        player = caught = ball;
        caughtAt = cup.Rotation.Inverse * (body.Position - cup.Position);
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

    /// <summary>Moves the arm and the ball by one physics step, and goes on to the next phase when this one is over.</summary>
    private void Advance()
    {
        var seconds = CurrentPhase switch
        {
            Phase.Catching => FireWait,
            Phase.Swinging => FireTime,
            Phase.Resting => ReloadWait,
            _ => ReloadTime,
        };
        var phaseSteps = MathF.Round(Math.Clamp(seconds, Clock.StepLength, MaxPhaseTime) / Clock.StepLength);
        steps++;
        var progress = MathF.Min(1, steps / phaseSteps);

        // From 0 while the arm lies down to 1 at the end of its swing.
        var swing = CurrentPhase switch
        {
            Phase.Catching => 0,
            Phase.Swinging => Ease.InCubic.Evaluate(progress),
            Phase.Resting => 1,
            _ => 1 - progress,
        };
        handle.LocalRotation = Quaternion.Euler(Angle % 360 * swing, 0, 0);

        // Every ball first slides into the middle of the cup, so that all balls fly the same way.
        if (player is not null)
            KeepInCup(CurrentPhase == Phase.Catching ? caughtAt * (1 - Ease.OutCubic.Evaluate(progress)) : Vector3.Zero);
        if (progress < 1) return;

        if (CurrentPhase == Phase.Swinging) Release(cup.Up * Math.Clamp(Force, -MaxThrowSpeed, MaxThrowSpeed));
        Begin(CurrentPhase == Phase.Reloading ? Phase.Ready : CurrentPhase + 1);
    }

    /// <summary>The ball isn't made a child of the arm: it would then be stretched, hidden and destroyed with the catapult.</summary>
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
        if (phase is Phase.Reloading or Phase.Ready) caught = null;
        if (phase == Phase.Reloading)
            springLoadSound = Utils.PlayClipAtPoint3D(springload, Transform.Position, 1, SoundManager.Instance?.EffectsGroup, loop: true);
        if (phase == Phase.Ready)
        {
            cup.GetComponent<MeshCollider>()?.Enabled = true;
            DestroyLater(springLoadSound?.SceneObject);
        }

        OnPhase?.Invoke(phase);
    }

    private void LetGo(Vector3 force) => LetGo();

    private void LetGo() => Release(Vector3.Zero);

    /// <summary>Lets go of the ball, which flies off with this velocity.</summary>
    private void Release(Vector3 velocity)
    {
        if (player is not { } ball) return;
        player = null;
        ball.OnEntityKilled -= LetGo;
        ball.OnEntityRevived -= LetGo;
        if (ball.GetComponent<Rigidbody>() is not { IsAlive: true } body) return;
        body.IsKinematic = false;
        body.Velocity = velocity;

        // Collisions stay off only if the ball flies up past others. They were switched off when it was caught.
        leaving = (body, body.Position);
        if (velocity.y <= 0 || !Casts.OverlapSphere(body.Position, QueueRadius).Exists(IsOtherBall)) RestoreCollisions();

        bool IsOtherBall(Collider other) => other.GetComponent<GameEntity>() is { } found && found != ball;
    }

    private void RestoreCollisions()
    {
        if (leaving is { Body: { IsAlive: true } body }) body.DetectCollisions = true;
        leaving = null;
    }

    protected override void OnDisable()
    {
        LetGo();
        RestoreCollisions();
        waiting.Clear();
        if (CurrentPhase == Phase.Ready) return;
        handle.LocalRotation = Quaternion.Identity;
        Begin(Phase.Ready);
    }
}
