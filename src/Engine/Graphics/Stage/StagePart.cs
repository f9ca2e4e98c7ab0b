using Rollendra.Engine.Maths;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>One renderer that stands still, as it was when the stage was gathered, and its share of the gathered geometry.</summary>
internal sealed class StagePart
{
    private const float MaxDepthBelowTops = 8;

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
        Looks = [.. Materials.Select(table.LookOf)];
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

    /// <summary>Where the part's triangles lie in the stage's index buffer: one run for each batch that holds some of them.</summary>
    public List<(int Start, int Count)> Runs { get; } = [];

    /// <summary>The run with all plain materials. If a marble is near, it is drawn with the marble's shadow.</summary>
    public (int Start, int Count) PlainRun { get; set; }
    public (int Start, int Count) CasterRun { get; set; }

    /// <summary>Whether the renderer is still as it was when the stage was gathered.</summary>
    public bool IsUnchanged =>
        Renderer.Running
        && Renderer.Transform.Version == poseVersion
        && Mesh.Version == meshVersion
        && ReferenceEquals(Renderer.DrawnMaterials, Materials)
        && ReferenceEquals(Renderer.Mesh, Mesh)
        && Renderer.SceneObject.Layer == Layer
        && Renderer.ReceiveShadows == Shadowed
        && Renderer.ShadowCasting == ShadowCasting;

    /// <summary>
    /// The box around all parts. It ends a little below the lowest top, because columns may reach far down, where nothing rolls.
    /// </summary>
    public static (Vector3 Min, Vector3 Max) BoxAround(List<StagePart> parts)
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

        min.Y = MathF.Max(min.Y, lowestTop - MaxDepthBelowTops);
        return (min, max);
    }
}
