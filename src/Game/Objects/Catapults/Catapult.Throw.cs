using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Objects;

public sealed partial class Catapult
{
    private const float SwooshVolume = 0.75f;

    /// <summary>Limits for the values from a level, so that no ball is held forever or thrown absurdly fast.</summary>
    private const float LongestPhase = 30, FastestThrow = 1000;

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
    private int steps;

    public enum Phase { Ready, Catching, Swinging, Resting, Reloading }

    public Phase Doing { get; private set; }

    /// <summary>Raised when a phase begins.</summary>
    public event Action<Phase>? OnPhase;

    protected override void Awake()
    {
        var volume = cup.GetOrAddComponent<TriggerCallback>();
        volume.OnEnter += Enter;
        volume.OnExit += other => Forget(other.GetComponent<GameEntity>());
    }

    private void Enter(Collider other)
    {
        if (other.GetComponent<GameEntity>() is not { } ball || ball == caught) return;
        Forget(ball);
        waiting.Add((ball, Clock.Time));
    }

    private void Forget(GameEntity? ball)
    {
        for (var i = waiting.Count - 1; i >= 0; i--)
            if (ReferenceEquals(waiting[i].Ball, ball)) waiting.RemoveAt(i);
    }

    protected override void PhysicsStep()
    {
        // No exit event comes for a ball that breaks or is teleported away while it waits in the cup.
        for (var i = waiting.Count - 1; i >= 0; i--)
        {
            var (ball, enterTime) = waiting[i];
            if (ball is not { Running: true, Alive: true } || Clock.Time > enterTime + SettleTime) waiting.RemoveAt(i);
        }

        if (leaving is var (body, from) && !(body.Running && body.Velocity.y > 0 && body.Position.Distance(from) < QueueRadius)) Solidify();
        if (Doing != Phase.Ready) Advance();
        else if (waiting.Count > 0) Catch(waiting[0].Ball);
    }

    private void Catch(GameEntity ball)
    {
        Forget(ball);
        if (ball.GetComponent<Rigidbody>() is not { IsKinematic: false } body) return;

        Solidify();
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

    private void Advance()
    {
        var seconds = Doing switch { Phase.Catching => FireWait, Phase.Swinging => FireTime, Phase.Resting => ReloadWait, _ => ReloadTime };
        var done = MathF.Min(1, ++steps / MathF.Round(Math.Clamp(seconds, Clock.StepLength, LongestPhase) / Clock.StepLength));
        var raised = Doing switch { Phase.Catching => 0, Phase.Swinging => Ease.InCubic.Evaluate(done), Phase.Resting => 1, _ => 1 - done };
        handle.LocalRotation = Quaternion.Euler(Angle % 360 * raised, 0, 0);

        // Every ball first slides into the middle of the cup, so that all balls fly the same way.
        if (player is not null) Carry(Doing == Phase.Catching ? caughtAt * (1 - Ease.OutCubic.Evaluate(done)) : Vector3.Zero);
        if (done < 1) return;

        if (Doing == Phase.Swinging) Release(cup.Up * Math.Clamp(Force, -FastestThrow, FastestThrow));
        Begin(Doing == Phase.Reloading ? Phase.Ready : Doing + 1);
    }

    /// <summary>The ball isn't made a child of the arm: it would then be stretched, hidden and destroyed with the catapult.</summary>
    private void Carry(Vector3 offset)
    {
        if (player!.Running) player.Transform.Position = cup.Position + cup.Rotation * offset;
        else LetGo();
    }

    private void Begin(Phase phase)
    {
        Doing = phase;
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

    private void Release(Vector3 velocity)
    {
        if (player is not { } ball) return;
        player = null;
        ball.OnEntityKilled -= LetGo;
        ball.OnEntityRevived -= LetGo;
        if (ball.GetComponent<Rigidbody>() is not { IsAlive: true } body) return;
        body.IsKinematic = false;
        body.Velocity = velocity;

        leaving = (body, body.Position);
        if (velocity.y <= 0 || !Casts.OverlapSphere(body.Position, QueueRadius).Exists(IsOtherBall)) Solidify();

        bool IsOtherBall(Collider other) => other.GetComponent<GameEntity>() is { } found && found != ball;
    }

    private void Solidify()
    {
        if (leaving is { Body: { IsAlive: true } body }) body.DetectCollisions = true;
        leaving = null;
    }

    protected override void OnDisable()
    {
        LetGo();
        Solidify();
        waiting.Clear();
        if (Doing == Phase.Ready) return;
        handle.LocalRotation = Quaternion.Identity;
        Begin(Phase.Ready);
    }
}
