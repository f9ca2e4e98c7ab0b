using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Blocks;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Objects;

/// <summary>Saws a hole into a block during the race: when the blade has followed the dashed line, the piece inside it drops.</summary>
public sealed class Saw : Component, IBlockLoaded
{
    private const int MaxResolution = 64;
    private const float DropDepth = 20;

    public SawAnimation blade = null!;

    /// <summary>Shows what will be cut out.</summary>
    public MeshFilter dashes = null!;
    public ParticleSystem dust = null!;

    [Stored] private BezierCurve path = CurveUtils.ToCurve(CurveUtils.Scale(CurveUtils.CircleXZ, 3), true);
    [Stored] private (SceneObject? Inner, SceneObject? Outer) cut;

    /// <summary>The group in which the saw has cut its target. Stored, so that copies of the group don't cut once more.</summary>
    [Stored] private Transform? group;
    private bool loaded;
    private bool triggered;

    [BuilderField][field: Stored] public bool AutoPlay { get; set; } = true;
    [BuilderField][field: Stored] public ProceduralBlock? Target { get; set; }

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    [DrawPath(Color = "0xff0000")]
    public BezierCurve Path
    {
        get => path;
        set
        {
            path = value ?? path;
            if (loaded) OnLoaded();
        }
    }

    [BuilderField][field: Stored] public int Resolution { get; set; } = 4;

    /// <summary>In units a second, during the bursts.</summary>
    [BuilderField][field: Stored] public float Speed { get; set; } = 1;

    /// <summary>Strokes per second. The blade moves on during one stroke and rests during the next.</summary>
    [BuilderField][field: Stored] public float Frequency { get; set; } = 2;
    [BuilderField][field: Stored] public float Delay { get; set; }

    /// <summary>Saws from below.</summary>
    [BuilderField][field: Stored] public bool Flipped { get; set; }

    [BuilderField]
    public void EnableTrigger()
    {
        triggered = true;
        blade.Active = true;
    }

    private Vector3[] SamplePath()
    {
        var stepsPerSegment = Math.Clamp(Resolution, 1, MaxResolution) * 8;
        return [.. path.ApproximatePoints(stepsPerSegment, true).Where(point => point.IsFinite).Distinct()];
    }

    public void OnLoaded()
    {
        loaded = true;
        var flat = Array.ConvertAll(SamplePath(), point => point.SetY(0));

        // The first point again at the end closes the course.
        var outline = new Course([.. flat, .. flat.Take(1)]);
        var mesh = outline.Band(width: 0.16f, pieceLength: 0.3f);
        dashes.SharedMesh = LevelBudget.Current.TryReserve(dashes, BudgetKind.Triangles, mesh.Vertices.Length, Name) ? mesh : null;
        blade.Transform.LocalPosition = outline[0];
        blade.Transform.LocalRotation = Quaternion.LookRotation(outline[0.1f] - outline[0]);
    }

    /// <summary>Splits the target. The inner piece stays in its place until the blade has gone round it.</summary>
    protected override void Start()
    {
        var height = Transform.Position.y;
        blade.speed = Speed;
        blade.delay = Delay;
        blade.frequency = Frequency;
        blade.Flipped = Flipped;
        blade.OnDone += Drop;
        blade.Setup(SamplePath().Select(point => Transform.TransformPoint(point).SetY(height)));
        blade.Active = AutoPlay || triggered;
        if (Target is null || !MeshSplitter.TryClaim(Target.SceneObject, ref group)) return;

        cut = MeshSplitter.Split(SceneObject, Target.SceneObject, path, Resolution);
        if (cut.Inner is not null) cut.Inner.Layer = Target.SceneObject.Layer;
    }

    /// <summary>Lets the sawn-out piece fall and fade.</summary>
    private void Drop()
    {
        dashes.SceneObject.Active = false;
        if (cut.Inner is not { IsAlive: true } piece) return;

        var renderer = piece.GetComponent<MeshRenderer>()!;
        StirUpDust(renderer.Bounds);

        renderer.KeepsMoving = true;
        var materials = renderer.Materials;
        materials.DOFade(0, 1).Delayed(0.5f).Eased(Ease.InQuad).OwnedBy(piece)
            .OnStart(() => Array.ForEach(materials, material => material.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade)));
        piece.AddComponent<Rigidbody>().IsKinematic = true;
        piece.Transform.TweenHeight(piece.Transform.Position.y - DropDepth, 1.5f).Eased(Ease.InCubic).On(TweenClock.Physics)
            .OnComplete(() => DestroyLater(piece));
    }

    private void StirUpDust(Bounds hole)
    {
        dust.Transform.Position = hole.center.SetY(Transform.Position.y);
        dust.StartExtents = hole.extents.SetY(0);
        dust.Emit(40);
        Utils.PlayEffect(Sounds.Find("click-clack"), dust.Transform.Position).MinDistance = 5;
    }
}
