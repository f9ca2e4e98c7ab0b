using Rollendra.Engine.Maths;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>One renderer that stands still, as it was when the stage was gathered, and its share of the gathered geometry.</summary>
internal sealed class StagePart
{
    private const float DeepestBelowTops = 8;

    public readonly MeshRenderer Renderer;
    public readonly Mesh Mesh;
    public readonly Material[] Materials;
    public readonly MaterialLook[] Looks;
    public readonly Matrix4x4 ToWorld;
    public readonly Bounds Bounds;
    public readonly BoxMesh? Box;
    public readonly int Layer;
    public readonly bool Shadowed;
    public readonly ShadowCastingMode ShadowCasting;
    private readonly int meshVersion;
    private readonly int poseVersion;

    public StagePart(MeshRenderer renderer, Mesh mesh, MaterialTable table)
    {
        Renderer = renderer;
        Mesh = mesh;
        Materials = renderer.DrawnMaterials;
        Looks = [.. Materials.Select(table.Look)];
        ToWorld = renderer.Transform.ToWorld;
        Bounds = renderer.Bounds;
        Box = BoxMesh.Read(mesh);
        Layer = renderer.SceneObject.Layer;
        Shadowed = renderer.ReceiveShadows;
        ShadowCasting = renderer.ShadowCasting;
        meshVersion = mesh.Version;
        poseVersion = renderer.Transform.Version;
    }

    public bool IsShown => ShadowCasting != ShadowCastingMode.ShadowsOnly;
    public bool Casts => ShadowCasting != ShadowCastingMode.Off;

    /// <summary>Where its triangles lie among all indices: one run for each shader and picture that it needs.</summary>
    public List<(int Start, int Count)> Runs { get; } = [];

    /// <summary>The run that all plain materials share; marbles nearby have it drawn with their shadows.</summary>
    public (int Start, int Count) PlainRun { get; set; }
    public (int Start, int Count) CasterRun { get; set; }

    /// <summary>Still what and where it was.</summary>
    public bool IsUnchanged =>
        Renderer.Running
        && Renderer.Transform.Version == poseVersion
        && Mesh.Version == meshVersion
        && ReferenceEquals(Renderer.DrawnMaterials, Materials)
        && ReferenceEquals(Renderer.Mesh, Mesh)
        && Renderer.SceneObject.Layer == Layer
        && Renderer.ReceiveShadows == Shadowed
        && Renderer.ShadowCasting == ShadowCasting;

    /// <summary>The box round the parts. Columns may reach far down, where nothing rolls; only what lies near some top counts.</summary>
    public static (Vector3 Min, Vector3 Max) Span(List<StagePart> parts)
    {
        var min = new Vector3(float.MaxValue);
        var max = new Vector3(float.MinValue);
        var lowestTop = float.MaxValue;
        foreach (var part in parts)
        {
            min = Vector3.Min(min, part.Bounds.Min);
            max = Vector3.Max(max, part.Bounds.Max);
            lowestTop = MathF.Min(lowestTop, part.Bounds.Max.y);
        }

        min.Y = MathF.Max(min.Y, lowestTop - DeepestBelowTops);
        return (min, max);
    }
}
