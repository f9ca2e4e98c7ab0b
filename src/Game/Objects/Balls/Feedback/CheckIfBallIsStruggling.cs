using Rollendra.Engine.Physics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Shows a marker over a ball whose player steers it against an obstacle without getting anywhere.</summary>
public sealed class CheckIfBallIsStruggling : Component
{
    /// <summary>A ball is stuck if it covers less than this distance during the buffered frames.</summary>
    private const float StuckDistance = 1;

    /// <summary>Smallest average input of a player who is trying to move; 1 is a fully tilted stick.</summary>
    private const float MinPush = 0.5f;

    /// <summary>Largest gap between the ball and an obstacle that still counts as touching.</summary>
    private const float TouchingGap = 0.00001f;

    public Ball ball = null!;
    public float ballVerticalOffset = 1;
    public int bufferLength = 100;

    /// <summary>Template of the marker that appears over a stuck ball.</summary>
    public string confusedAnimation = "";

    private GameEntity entity = null!;
    private ConfusedAnimation anim = null!;
    private Sample[] buffer = [];
    private int frame;
    private Vector3 lastPosition;
    private bool shown;

    private record struct Sample(float Distance, float InputForce, bool Touching);

    protected override void Awake()
    {
        buffer = new Sample[bufferLength];
        entity = ball.GetComponent<GameEntity>()!;
        anim = TemplateRegistry.Create(confusedAnimation).GetComponent<ConfusedAnimation>()!;
    }

    protected override void Start()
    {
        var camera = CameraManager.Instance?[entity.Owner?.Slot ?? Data.PlayerSlot.None];
        anim.SceneObject.GetOrAddComponent<LookAtCamera>().Camera = camera;
        anim.GetComponent<Engine.Ui.Canvas>()!.Camera = camera;
    }

    /// <summary>Records the ball's movement and its player's input in this frame, and shows the marker if the ball is stuck.</summary>
    protected override void Update()
    {
        var here = ball.Transform.Position;
        anim.Transform.Position = here + Vector3.Up * ballVerticalOffset;

        var input = ball.Direction;
        var touching = Casts.Ray(here, input, out _, ball.Radius + TouchingGap);
        buffer[frame % buffer.Length] = new Sample(Vector3.Distance(here, lastPosition), input.Length, touching);
        frame++;
        lastPosition = here;
        Show(entity.Alive && frame >= buffer.Length && IsStruggling());
    }

    /// <summary>Whether the player steered against an obstacle in most of the buffered frames, and the ball hardly moved.</summary>
    private bool IsStruggling()
    {
        var distance = 0f;
        var effort = 0f;
        var touchingFrames = 0;
        foreach (var sample in buffer)
        {
            distance += sample.Distance;
            effort += sample.InputForce;
            if (sample.Touching) touchingFrames++;
        }

        return distance < StuckDistance && effort > MinPush * buffer.Length && touchingFrames > buffer.Length / 2;
    }

    private void Show(bool on)
    {
        if (shown == on) return;
        shown = on;
        if (on) anim.OnAttached(entity);
        else anim.OnDetached(entity);
    }

    protected override void OnDisable() => Show(false);

    protected override void OnDestroy() => DestroyLater(anim.SceneObject);
}
