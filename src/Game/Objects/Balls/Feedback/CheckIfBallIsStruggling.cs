using Rollendra.Engine.Physics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Shows a marker over a ball that is pushed against something and gets nowhere.</summary>
public sealed class CheckIfBallIsStruggling : Component
{
    /// <summary>A ball that moves less than this in total during the buffered frames is stuck. A free ball gets much farther.</summary>
    private const float StuckDistance = 1;

    /// <summary>The player of a stuck ball pushes at least this hard on average; 1 is a fully tilted stick.</summary>
    private const float MinPush = 0.5f;

    /// <summary>How close a ball must be to something to touch it.</summary>
    private const float TouchingGap = 0.00001f;

    public Ball ball = null!;
    public float ballVerticalOffset = 1;
    public int bufferLength = 100;

    /// <summary>The template of the marker.</summary>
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

    /// <summary>Notes how far the ball came in this frame and how hard its player pushed, and shows the marker if it is stuck.</summary>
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

    /// <summary>Whether the player has lately pushed hard against something without getting anywhere.</summary>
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
