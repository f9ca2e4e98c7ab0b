using Rollendra.Engine.Maths;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>A snapshot of one renderer on the stage (the still geometry of a level), with its ranges in the stage's buffers.</summary>
internal sealed class StagePart
{
    private const float MaxDepthBelowLowestTop = 8;

    public readonly MeshRenderer Renderer;
    public readonly Mesh Mesh;
    public readonly Material[] Materials;
    public readonly MaterialLook[] Looks;
    public readonly Bounds Bounds;
    public readonly BoxMesh? Box;
    public readonly int Layer;
    public readonly bool ReceivesShadows;
    public readonly bool LeavesHole;
    public readonly bool HasSharpEdges;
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
        ReceivesShadows = renderer.ReceiveShadows;
        LeavesHole = renderer.LeavesHole;
        HasSharpEdges = renderer.HasSharpEdges;
        ShadowCasting = renderer.ShadowCasting;
        meshVersion = mesh.Version;
        poseVersion = renderer.Transform.Version;
    }

    public Matrix4x4 ToWorld { get; private set; }
    public bool IsShown => ShadowCasting != ShadowCastingMode.ShadowsOnly;
    public bool CastsShadows => ShadowCasting != ShadowCastingMode.Off;

    /// <summary>The ranges of the stage's index buffer that hold the part's triangles, one for each batch.</summary>
    public List<(int Start, int Count)> Runs { get; } = [];

    /// <summary>The range with all plain materials. Near a marble, it is drawn with the marble's shadow.</summary>
    public (int Start, int Count) PlainRun { get; set; }
    public (int Start, int Count) CasterRun { get; set; }

    /// <summary>Filled by <see cref="MiterJoints"/>.</summary>
    public MiteredEnd[] MiteredEnds { get; set; } = [];

    /// <summary>How many steps the part is drawn behind others in the same place. Set by <see cref="FlushTops"/>.</summary>
    public int Setback { get; set; }

    /// <summary>Draws the part in another size than its object has.</summary>
    /// <param name="scale">One factor for each axis of the mesh.</param>
    /// <param name="fixedPoint">The point of the mesh that stays in place.</param>
    public void Stretch(Vector3 scale, Vector3 fixedPoint) => ToWorld = Matrix4x4.CreateScale(scale, fixedPoint) * ToWorld;

    /// <summary>Moves a point of the part to where it is drawn, if it lies at a mitred end.</summary>
    public Vector3 Miter(Vector3 point)
    {
        foreach (var end in MiteredEnds) point = end.Apply(point);
        return point;
    }

    /// <summary>Whether the other half of a mitre joint continues the part at a point.</summary>
    public bool IsContinuedAt(Vector3 point)
    {
        foreach (var end in MiteredEnds)
            if (end.IsBeyond(point)) return true;
        return false;
    }

    public bool IsJoinedTo(StagePart? other)
    {
        foreach (var end in MiteredEnds)
            if (end.Neighbour == other) return true;
        return false;
    }

    /// <summary>Whether the renderer is still the same as when this part was created.</summary>
    public bool IsUnchanged =>
        Renderer.Running
        && Renderer.Transform.Version == poseVersion
        && Mesh.Version == meshVersion
        && ReferenceEquals(Renderer.DrawnMaterials, Materials)
        && ReferenceEquals(Renderer.Mesh, Mesh)
        && Renderer.SceneObject.Layer == Layer
        && Renderer.ReceiveShadows == ReceivesShadows
        && Renderer.ShadowCasting == ShadowCasting;

    /// <summary>Returns the bounds of all parts, without the space far below the track, where only columns are.</summary>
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

        min.Y = MathF.Max(min.Y, lowestTop - MaxDepthBelowLowestTop);
        return (min, max);
    }
}
