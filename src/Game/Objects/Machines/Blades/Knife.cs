using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>
/// A blade that moves along a slot in the floor and breaks the balls it touches. A circular one moves in a loop. Any other moves back and
/// forth: it rises from the floor and sinks again on each pass, and the slot glows as a warning.
/// </summary>
public sealed class Knife : Component, IBlockLoaded
{
    public const int StepsPerSegment = 32;

    /// <summary>Each mesh of the <see cref="sinkingBlade"/> is lower than the one before by this.</summary>
    public const float SinkingStep = 0.2f;

    private const float BreakingForce = 10;
    private const float WarningTime = 0.5f;

    /// <summary>The slot emits sparks while its glow, from 0 to 1, is stronger than this.</summary>
    private const float MinGlowOfSparks = 0.2f;

    public Transform blade = null!;

    /// <summary>
    /// Meshes for the blade while it sinks into the floor. The first is the whole blade, the others lack more and more of its lower part,
    /// which would stick out below a thin floor.
    /// </summary>
    public Mesh[] sinkingBlade = [];

    /// <summary>Stored in the XY plane, although it lies on the floor: its y axis is the knife's z axis.</summary>
    public BezierCurve path = null!;

    /// <summary>Duration of one pass, in seconds.</summary>
    public float time = 1;

    /// <summary>Pause before each pass, and again after it, in seconds.</summary>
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
    private Material slotMaterial = null!;
    private Color restColor;
    private MeshFilter bladeMesh = null!;
    private float bladeHeight;

    /// <summary>Position of the blade along its path, from 0 to 1. The setter moves the blade and turns it to where it moves.</summary>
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

    /// <summary>Returns the point at a fraction of the path's length, in local space. Doesn't move the blade.</summary>
    public Vector3 MoveTo(float t) => course.PointAt(course.Length * t);

    public void OnLoaded() => UpdatePath();

    /// <summary>Recalculates the blade's course and the meshes of the slot. Must be called after the path has changed.</summary>
    public void UpdatePath()
    {
        course = CreateCourse(path.ApproximatePoints(StepsPerSegment, clean: false));
        DrawSlot(CreateCourse(path.Outline(StepsPerSegment)));

        // In the level editor, where the blade doesn't run, show it in the middle of its path. Setting Position also turns it from its last
        // place towards the new one, so place it slightly before the middle first.
        blade.LocalPosition = MoveTo(0.49f);
        Position = 0.5f;
    }

    private void DrawSlot(Course outline)
    {
        SetMesh(stripes, outline.Band(width: 0.62f, stripeLength: 0.33f, slant: 0.3f));
        SetMesh(slot.GetComponent<MeshFilter>()!, outline.Band(width: 0.26f, stripeLength: 0.33f));
    }

    private static Course CreateCourse(Vector3[] drawnPoints) => new(drawnPoints.Select(point => point.FromXY().ToXZ()));

    /// <summary>Shows the mesh, or nothing if the level's budget of triangles is used up.</summary>
    private static void SetMesh(MeshFilter filter, Mesh mesh) =>
        filter.SharedMesh = LevelBudget.Current.TryReserve(filter, BudgetKind.Triangles, mesh.Vertices.Length, "Knife") ? mesh : null;

    /// <summary>Prepares timing, glow and sound, and moves the blade to the start of its path.</summary>
    protected override void Start()
    {
        // A copy has no course yet, because OnLoaded is only called for blocks that are loaded with the level.
        if (course.Length == 0) UpdatePath();
        beat = new Beat(Rest + PassTime + Rest);
        var bladeSize = sinkingBlade[0].Bounds.Max;
        bladeHeight = bladeSize.y;
        bladeMesh = blade.GetComponent<MeshFilter>()!;

        // At the ends of its path, the blade reaches beyond them. Lengthen the slot accordingly, but not beyond the floor.
        DrawSlot(CreateCourse(path.Outline(StepsPerSegment)).Extend(bladeSize.z, HasFloor));
        slotMaterial = slot.SharedMaterial!.Copy();
        restColor = slotMaterial.Color;

        // The slot's mesh has two materials, like the stripes around it, but the whole slot glows in the same colour.
        slot.SharedMaterials = [slotMaterial, slotMaterial];
        swish = blade.SceneObject.AddEffectSource(Sounds.Find("swoosh"), volume: 0.7f, near: 3);
        swish.Pitch = 1.35f;
        blade.GetComponent<TriggerCallback>()!.OnEnter += Cut;
        MoveBlade(0);
    }

    /// <summary>Whether the floor continues at this point, in local space.</summary>
    private bool HasFloor(Vector3 point)
    {
        const float maxStep = 0.25f;
        var above = Transform.TransformPoint(point + Vector3.Up * maxStep);
        var down = Transform.TransformPoint(point + Vector3.Down * maxStep) - above;
        return Casts.Ray(above, down, out _, down.Length, 1u << Layers.Ground);
    }

    protected override void PhysicsStep()
    {
        beat.Step();
        var progress = beat.Progress(Rest, PassTime);
        var runsBack = !circular && beat.CompletedCycles % 2 != 0;
        MoveBlade(runsBack ? 1 - progress : progress);
        if (beat.Reached(Rest + PassTime / 4)) swish.Play();
    }

    /// <summary>Moves the blade along its path, and out of the floor and back into it.</summary>
    /// <param name="progress">Position between the start and the end of the path, from 0 to 1, before easing.</param>
    private void MoveBlade(float progress)
    {
        Position = easeHorizontal.Evaluate(progress);

        // A circular blade never sinks into the floor. Others are hidden in it at both ends of the path, and fully out in the middle.
        if (circular) return;
        var rise = easeVertical.Evaluate(1 - MathF.Abs(2 * progress - 1));
        var height = bladeHeight * (rise - 1);
        blade.LocalPosition = blade.LocalPosition.SetY(height);
        bladeMesh.SharedMesh = sinkingBlade[Math.Clamp((int)(-height / SinkingStep), 0, sinkingBlade.Length - 1)];
    }

    /// <summary>Returns how much the slot glows, from 0 to 1. The glow grows before each pass of the blade and fades during it.</summary>
    private float GetGlow()
    {
        if (circular) return 0;
        var progress = beat.Progress(Rest, PassTime);
        var isPassing = progress is > 0 and < 1;
        return isPassing ? 1 - progress : beat.RampUpTo(Rest, WarningTime);
    }

    protected override void Update()
    {
        var glow = GetGlow();
        var color = Color.Lerp(restColor, sparks.EndColor, glow).WithAlpha(slotMaterial.Color.a);
        if (!color.Equals(slotMaterial.Color)) slotMaterial.Color = color;
        sparks.Transform.LocalPosition = blade.LocalPosition.SetY(0);
        sparks.Emission = circular || glow > MinGlowOfSparks;
    }

    private void Cut(Collider other)
    {
        if (other.GetComponent<BreakableBall>() is not { } ball || other.GetComponent<GameEntity>() is { Alive: false }) return;

        // With a force of zero, the ball would count as fallen instead of broken.
        var away = (ball.Transform.Position - Transform.Position).Normalized;
        ball.ShatterBall((away == Vector3.Zero ? Transform.Up : away) * BreakingForce);
        sparks.Emit(30);
        swish.PlayOneShot(Sounds.Find("metal-contact"));
    }
}
