using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>
/// A blade that runs in a slot in the floor and breaks the balls it touches. It runs round and round, or to and fro. If to and fro, it
/// rises and sinks with each pass, and the slot glows before it comes.
/// </summary>
public sealed class Knife : Component, IBlockLoaded
{
    public const int StepsPerSegment = 32;

    private const float BreakingForce = 10;
    private const float WarningTime = 0.5f;

    /// <summary>The heat of the slot from which it throws sparks.</summary>
    private const float SparksFromHeat = 0.2f;

    public Transform blade = null!;

    /// <summary>Drawn in the x-y plane, although it lies on the floor: its y axis is the knife's z axis.</summary>
    public BezierCurve path = null!;

    /// <summary>The duration of one pass, in seconds.</summary>
    public float time = 1;

    /// <summary>The rest before each pass, and again after it.</summary>
    public float delay = 0.2f;
    public Ease easeHorizontal = Ease.InOutQuint;
    public Ease easeVertical = Ease.OutQuint;
    public bool circular;

    public MeshFilter stripes = null!;
    public MeshRenderer slot = null!;
    public ParticleSystem sparks = null!;

    private Course course = new([]);
    private Beat beat = null!;
    private AudioSource swish = null!;
    private Material glow = null!;
    private Color restColor;
    private float bladeHeight;

    /// <summary>How much of the path lies behind the blade, from 0 to 1.</summary>
    public float Position
    {
        get;
        set
        {
            field = value;
            var target = MoveTo(value).SetY(blade.LocalPosition.y);
            var heading = target - blade.LocalPosition;
            if (heading != Vector3.Zero) blade.LocalRotation = Quaternion.LookRotation(heading);
            blade.LocalPosition = target;
        }
    }

    private float Rest => Beat.ValidSeconds(delay);
    private float PassTime => Beat.ValidSeconds(time);

    /// <summary>The point at a fraction of the path's length, in local space.</summary>
    public Vector3 MoveTo(float t) => course[course.Length * t];

    public void OnLoaded() => LaySlot();

    /// <summary>Fits the slot and its stripes to the path. Call this when the path has changed.</summary>
    public void LaySlot()
    {
        course = CreateCourse(path.ApproximatePoints(StepsPerSegment, false));
        var outline = CreateCourse(path.Outline(StepsPerSegment));
        SetMesh(stripes, outline.Band(width: 0.62f, pieceLength: 0.33f, slant: 0.3f));
        SetMesh(slot.GetComponent<MeshFilter>()!, outline.Band(width: 0.26f, pieceLength: 0.33f));

        // The blade turns to where it moves, so it has to come from a little before the middle.
        blade.LocalPosition = MoveTo(0.49f);
        Position = 0.5f;
    }

    private static Course CreateCourse(Vector3[] drawnPoints) => new(drawnPoints.Select(point => point.FromXY().ToXZ()));

    /// <summary>Shows nothing if the level's budget doesn't allow it.</summary>
    private static void SetMesh(MeshFilter filter, Mesh mesh) =>
        filter.SharedMesh = LevelBudget.Current.TryReserve(filter, BudgetKind.Triangles, mesh.Vertices.Length, "Knife") ? mesh : null;

    /// <summary>Prepares the blade's timing, glow and sound, and puts it at the beginning of its path.</summary>
    protected override void Start()
    {
        // A copy has no course yet, because OnLoaded is only called for blocks that are loaded with the level.
        if (course.Length == 0) LaySlot();
        beat = new Beat(Rest + PassTime + Rest);
        bladeHeight = blade.GetComponent<MeshFilter>()!.SharedMesh!.Bounds.Max.y;
        glow = slot.SharedMaterial!.Copy();
        restColor = glow.Color;
        slot.SharedMaterials = [glow, glow];
        swish = blade.SceneObject.AddEffectSource(Sounds.Find("swoosh"), volume: 0.7f, near: 3);
        swish.Pitch = 1.35f;
        blade.GetComponent<TriggerCallback>()!.OnEnter += Cut;
        MoveBlade(0);
    }

    protected override void PhysicsStep()
    {
        beat.Step();
        var progress = beat.Progress(Rest, PassTime);
        var runsBack = !circular && beat.Round % 2 != 0;
        MoveBlade(runsBack ? 1 - progress : progress);
        if (beat.Reached(Rest + PassTime / 4)) swish.Play();
    }

    /// <summary>Moves the blade along its path, and out of the floor and back into it.</summary>
    /// <param name="progress">How much of the way from the start of the path to its end is done, before easing.</param>
    private void MoveBlade(float progress)
    {
        Position = easeHorizontal.Evaluate(progress);
        if (circular) return;

        // Hidden in the floor at both ends of the path, and fully out in the middle.
        var rise = easeVertical.Evaluate(1 - MathF.Abs(2 * progress - 1));
        blade.LocalPosition = blade.LocalPosition.SetY(bladeHeight * (rise - 1));
    }

    /// <summary>How much the slot glows, from 0 to 1: ever more before the blade comes, and ever less while it passes.</summary>
    private float Heat()
    {
        if (circular) return 0;
        var progress = beat.Progress(Rest, PassTime);
        var isPassing = progress is > 0 and < 1;
        return isPassing ? 1 - progress : beat.Nearing(Rest, WarningTime);
    }

    protected override void Update()
    {
        var heat = Heat();
        var color = Color.Lerp(restColor, sparks.EndColor, heat).WithAlpha(glow.Color.a);
        if (!color.Equals(glow.Color)) glow.Color = color;
        sparks.Transform.LocalPosition = blade.LocalPosition.SetY(0);
        sparks.Emission = circular || heat > SparksFromHeat;
    }

    /// <summary>Breaks the ball that the blade has touched.</summary>
    private void Cut(Collider other)
    {
        if (other.GetComponent<BreakableBall>() is not { } ball || other.GetComponent<GameEntity>() is { Alive: false }) return;

        // A force of zero would count as a fall.
        var away = (ball.Transform.Position - Transform.Position).Normalized;
        ball.ShatterBall((away == Vector3.Zero ? Transform.Up : away) * BreakingForce);
        sparks.Emit(30);
        swish.PlayOneShot(Sounds.Find("metal-contact"));
    }
}
