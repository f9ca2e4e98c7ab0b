using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>Cuts another block along a path when the level starts, and keeps what is inside the path, outside it, or both.</summary>
public sealed class MeshCut : Component
{
    [BuilderField][field: Stored] public MeshFilter? Target { get; set; }

    [BuilderField(Modifier = AttributeModifier.Curve3D)]
    [DrawPath(Color = "0xff0000")]
    [field: Stored] public BezierCurve Path { get; set; } = CurveUtils.ToCurve(CurveUtils.Scale(CurveUtils.CircleXZ, 3), true);

    /// <summary>Steps between two points of the path.</summary>
    [BuilderField][field: Stored] public int Resolution { get; set; } = 4;

    [BuilderField][field: Stored] public bool KeepInner { get; set; }

    [BuilderField][field: Stored] public bool KeepOuter { get; set; } = true;

    /// <summary>The target's group when it was cut; null before the cut.</summary>
    [Stored] private Transform? group;

    protected override void Start()
    {
        if (Target is null || !MeshSplitter.TryClaim(Target.SceneObject, ref group)) return;

        var (inner, outer) = MeshSplitter.Split(SceneObject, Target.SceneObject, Path, Resolution);
        if (!KeepInner) DestroyNow(inner);
        if (!KeepOuter) DestroyNow(outer);
    }
}
