using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>
/// A box of 1 by 1 whose top may slope and whose back edge may be narrower. Its pattern keeps its size however far the block is
/// stretched.
/// </summary>
public sealed class ProceduralBlock : EditablePiece
{
    private readonly List<BlockAttribute<Vector3>> followed = [];

    [BuilderField][field: Stored] public Vector2 Uv { get; set => Change(ref field, value); } = new(2, 2);

    [BuilderField][field: Stored] public float Height { get; set => Change(ref field, value); } = 1;

    /// <summary>How much lower the top lies at the front than at the back.</summary>
    [BuilderField][field: Stored] public float Slope { get; set => Change(ref field, value); }

    /// <summary>Keeps the bottom level under a sloping top.</summary>
    [BuilderField][field: Stored] public bool AbsoluteHeight { get; set => Change(ref field, value); }

    /// <summary>Lets the pattern follow the parents' scales too.</summary>
    [BuilderField]
    [field: Stored]
    public bool GlobalScale
    {
        get;
        set
        {
            if (IsLoaded) LeaveScales();
            Change(ref field, value);
            if (IsLoaded) FollowScales();
        }
    }

    [BuilderField]
    [field: Stored]
    public Options RenderSides { get; set => Change(ref field, value); } =
        Choices.Sides("Top", "Bottom", "Front", "Back", "Left", "Right");

    /// <summary>Cells for each unit of length; 0 makes each face of one piece.</summary>
    [BuilderField][field: Stored] public int Subdivide { get; set => Change(ref field, value); }

    /// <summary>How much of the back edge is missing, from 0 to 1.</summary>
    [BuilderField(Min = 0, Max = 1, Format = "{0:P0}", Modifier = AttributeModifier.Slider)]
    [field: Stored] public float Skew { get; set => Change(ref field, value); }

    private Vector3 scale => (GlobalScale ? Transform.LossyScale : Transform.LocalScale).Abs();

    private bool IsBox => Slope == 0 && Skew == 0 && Subdivide == 0;

    public override void OnLoaded()
    {
        LeaveScales();
        FollowScales();
        base.OnLoaded();
    }

    /// <summary>Those on which the pattern depends.</summary>
    private IEnumerable<BlockAttribute<Vector3>> Scales
    {
        get
        {
            for (var at = Transform; at is not null; at = GlobalScale ? at.Parent : null)
                if (at.SceneObject.GetComponent<TransformFragment>() is { } fragment) yield return fragment.Scale;
        }
    }

    private void FollowScales()
    {
        followed.AddRange(Scales);
        foreach (var scale in followed) scale.OnValueChanged += Rescale;
    }

    private void LeaveScales()
    {
        foreach (var scale in followed) scale.OnValueChanged -= Rescale;
        followed.Clear();
    }

    private void Rescale(Vector3 changed)
    {
        if (!IsAlive) return;

        // In the editor the block may have got other parents.
        if (followed.SequenceEqual(Scales)) Build();
        else OnLoaded();
    }

    protected override void OnDestroy() => LeaveScales();

    protected override IEnumerable<object> GetMeshParams() =>
        ["block", scale, Uv, Height, AbsoluteHeight, RenderSides, Slope, Skew, Subdivide];

    protected override Mesh generateMesh()
    {
        var inset = Skew * 0.5f;
        var bottom = AbsoluteHeight ? -Height : -Height - Slope;
        var (a, b) = (new Vector3(inset, 0, 0), new Vector3(1 - inset, 0, 0));
        var (c, d) = (new Vector3(inset, -Height, 0), new Vector3(1 - inset, -Height, 0));
        var (e, f) = (new Vector3(0, -Slope, -1), new Vector3(1, -Slope, -1));
        var (g, h) = (new Vector3(1, bottom, -1), new Vector3(0, bottom, -1));
        var size = scale;

        Mesh? top = RenderSides.HasOption("Top") ? Face([a, b, f, e], size.x, size.z, insetAtStart: inset) : null;
        var others = new List<Mesh>();
        if (RenderSides.HasOption("Bottom")) others.Add(Face([h, g, d, c], size.x, size.z, insetAtEnd: inset));
        if (RenderSides.HasOption("Front")) others.Add(Face([e, f, g, h], size.x, size.y));
        if (RenderSides.HasOption("Back")) others.Add(Face([b, a, c, d], size.x, size.y));
        if (RenderSides.HasOption("Left")) others.Add(Face([a, e, h, c], size.z, size.y));
        if (RenderSides.HasOption("Right")) others.Add(Face([f, b, d, g], size.z, size.y));

        var rest = MeshParts.Merge(others);
        var mesh = top is null ? rest : MeshParts.Stack(top, rest);
        mesh.RecalculateNormals();
        return mesh;
    }

    /// <summary>A face of four corners, with its pattern as dense as its size in the world asks for.</summary>
    private Mesh Face(Vector3[] corners, float width, float height, float insetAtStart = 0, float insetAtEnd = 0)
    {
        var density = new Vector2(width, height) * Uv * 0.25f;
        Vector2[] uv =
        [
            density * new Vector2(insetAtStart, 0),
            density * new Vector2(1 - insetAtStart, 0),
            density * new Vector2(1 - insetAtEnd, -1),
            density * new Vector2(insetAtEnd, -1),
        ];
        return Subdivide == 0
            ? new Mesh { Vertices = corners, Uv = uv, Normals = new Vector3[4], Triangles = [0, 1, 3, 1, 2, 3] }
            : Smooth(Steps.Across((int)(Subdivide * MathF.Floor(width))), Steps.Across((int)(Subdivide * MathF.Floor(height))), corners,
            uv);
    }

    /// <summary>Fills the space between four corners with a grid.</summary>
    private static Mesh Smooth(int xSegments, int ySegments, Vector3[] corners, Vector2[] uv)
    {
        return GenerateGrid(Corner, ySegments + 1, xSegments + 1, true, true, false, false, true, false);

        VertexResult Corner(int row, int column)
        {
            var (x, y) = ((float)column / xSegments, (float)row / ySegments);
            return new VertexResult(
                Vector3.Lerp(Vector3.Lerp(corners[0], corners[1], x), Vector3.Lerp(corners[3], corners[2], x), y),
                Vector2.Lerp(Vector2.Lerp(uv[0], uv[1], x), Vector2.Lerp(uv[3], uv[2], x), y));
        }
    }

    protected override void setMesh(Mesh mesh)
    {
        // Whoever gave the old collider its grip did so once and won't come back.
        var surface = GetComponent<Collider>()?.Surface;
        foreach (var old in SceneObject.GetComponents<Collider>()) DestroyNow(old);
        Collider collider = IsBox ? AddBox() : AddMesh(mesh);
        if (surface is not null) collider.Surface = surface;
        if (GetComponent<MeshFilter>() is { } filter) filter.SharedMesh = mesh;
    }

    private BoxCollider AddBox()
    {
        var box = SceneObject.AddComponent<BoxCollider>();
        box.Center = new Vector3(0.5f, -Height / 2, -0.5f);
        box.Size = new Vector3(1, Height, 1);
        return box;
    }

    private MeshCollider AddMesh(Mesh mesh)
    {
        var collider = SceneObject.AddComponent<MeshCollider>();
        collider.Mesh = mesh;
        return collider;
    }
}
