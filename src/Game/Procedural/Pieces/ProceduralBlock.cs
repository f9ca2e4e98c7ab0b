using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Procedural;

/// <summary>
/// A box of 1 by 1 whose top may slope and whose back edge may be narrower. Scaling the block doesn't stretch its texture, but repeats it
/// more often.
/// </summary>
public sealed class ProceduralBlock : EditablePiece
{
    /// <summary>The scale attributes whose changes rebuild the block.</summary>
    private readonly List<BlockAttribute<Vector3>> followedScales = [];

    [Stored] private Vector2 uv = new(2, 2);
    [Stored] private float height = 1;
    [Stored] private float slope;
    [Stored] private bool absoluteHeight;
    [Stored] private Options renderSides = Choices.Sides("Top", "Bottom", "Front", "Back", "Left", "Right");
    [Stored] private int subdivide;
    [Stored] private float skew;
    [Stored] private bool globalScale;

    [BuilderField] public Vector2 Uv { get => uv; set => Change(ref uv, value); }

    [BuilderField] public float Height { get => height; set => Change(ref height, value); }

    /// <summary>How much lower the top lies at the front than at the back.</summary>
    [BuilderField] public float Slope { get => slope; set => Change(ref slope, value); }

    /// <summary>Whether the bottom stays horizontal if the top slopes. Otherwise the bottom slopes too.</summary>
    [BuilderField] public bool AbsoluteHeight { get => absoluteHeight; set => Change(ref absoluteHeight, value); }

    /// <summary>Whether the size of the texture also takes the scale of the parents into account.</summary>
    [BuilderField]
    public bool GlobalScale
    {
        get => globalScale;
        set
        {
            if (IsLoaded) UnsubscribeFromScales();
            Change(ref globalScale, value);
            if (IsLoaded) SubscribeToScales();
        }
    }

    [BuilderField] public Options RenderSides { get => renderSides; set => Change(ref renderSides, value); }

    /// <summary>Cells per unit of length; at 0, each face is a single quad.</summary>
    [BuilderField] public int Subdivide { get => subdivide; set => Change(ref subdivide, value); }

    /// <summary>How much narrower the back edge is, from 0 (full width) to 1 (a point).</summary>
    [BuilderField(Min = 0, Max = 1, Format = "{0:P0}", Modifier = AttributeModifier.Slider)]
    public float Skew { get => skew; set => Change(ref skew, value); }

    private Vector3 scale => (GlobalScale ? Transform.LossyScale : Transform.LocalScale).Abs();

    private bool IsBox => Slope == 0 && Skew == 0 && Subdivide == 0;

    public override void OnLoaded()
    {
        UnsubscribeFromScales();
        SubscribeToScales();
        base.OnLoaded();
    }

    /// <summary>The scale attributes that affect the texture: the block's own and, with GlobalScale, those of its parents.</summary>
    private IEnumerable<BlockAttribute<Vector3>> Scales
    {
        get
        {
            for (var ancestor = Transform; ancestor is not null; ancestor = GlobalScale ? ancestor.Parent : null)
                if (ancestor.SceneObject.GetComponent<TransformFragment>() is { } fragment) yield return fragment.Scale;
        }
    }

    private void SubscribeToScales()
    {
        followedScales.AddRange(Scales);
        foreach (var scale in followedScales) scale.OnValueChanged += OnScaleChanged;
    }

    private void UnsubscribeFromScales()
    {
        foreach (var scale in followedScales) scale.OnValueChanged -= OnScaleChanged;
        followedScales.Clear();
    }

    private void OnScaleChanged(Vector3 changed)
    {
        if (!IsAlive) return;

        // If the block has got another parent in the editor, other scales affect it now, and it has to subscribe to those.
        if (followedScales.SequenceEqual(Scales)) Build();
        else OnLoaded();
    }

    protected override void OnDestroy() => UnsubscribeFromScales();

    protected override IEnumerable<object> GetMeshParams() =>
        ["block", scale, Uv, Height, AbsoluteHeight, RenderSides, Slope, Skew, Subdivide];

    /// <summary>Builds a box. Its top may slope down to the front, and its back may be narrower than its front.</summary>
    protected override Mesh generateMesh()
    {
        var inset = Skew * 0.5f;
        var frontBottom = AbsoluteHeight ? -Height : -Height - Slope;
        var backTopLeft = new Vector3(inset, 0, 0);
        var backTopRight = new Vector3(1 - inset, 0, 0);
        var backBottomLeft = new Vector3(inset, -Height, 0);
        var backBottomRight = new Vector3(1 - inset, -Height, 0);
        var frontTopLeft = new Vector3(0, -Slope, -1);
        var frontTopRight = new Vector3(1, -Slope, -1);
        var frontBottomRight = new Vector3(1, frontBottom, -1);
        var frontBottomLeft = new Vector3(0, frontBottom, -1);
        var size = scale;

        Mesh? top = null;
        if (RenderSides.HasOption("Top"))
            top = getSideMesh([backTopLeft, backTopRight, frontTopRight, frontTopLeft], size.x, size.z, insetAtStart: inset);

        var others = new List<Mesh>();
        if (RenderSides.HasOption("Bottom"))
        {
            Vector3[] corners = [frontBottomLeft, frontBottomRight, backBottomRight, backBottomLeft];
            others.Add(getSideMesh(corners, size.x, size.z, insetAtEnd: inset));
        }

        if (RenderSides.HasOption("Front"))
            others.Add(getSideMesh([frontTopLeft, frontTopRight, frontBottomRight, frontBottomLeft], size.x, size.y));
        if (RenderSides.HasOption("Back"))
            others.Add(getSideMesh([backTopRight, backTopLeft, backBottomLeft, backBottomRight], size.x, size.y));
        if (RenderSides.HasOption("Left"))
            others.Add(getSideMesh([backTopLeft, frontTopLeft, frontBottomLeft, backBottomLeft], size.z, size.y));
        if (RenderSides.HasOption("Right"))
            others.Add(getSideMesh([frontTopRight, backTopRight, backBottomRight, frontBottomRight], size.z, size.y));

        var rest = MeshParts.Merge(others);
        var mesh = top is null ? rest : MeshParts.AsSubMeshes(top, rest);
        mesh.RecalculateNormals();
        return mesh;
    }

    /// <summary>Builds a face with four corners. Its texture coordinates grow with its size, so the texture isn't stretched.</summary>
    /// <param name="corners">In order around the face. The first two are at the start of the face, the last two at its end.</param>
    /// <param name="insetAtStart">How much narrower the face is at its start on each side, as a fraction of its width.</param>
    private Mesh getSideMesh(Vector3[] corners, float sideWidth, float sideHeight, float insetAtStart = 0, float insetAtEnd = 0)
    {
        // Texture coordinates get negative towards the end of the face. This makes no difference, because the texture repeats.
        var density = new Vector2(sideWidth, sideHeight) * Uv * UvPerUnit;
        Vector2[] uvs =
        [
            density * new Vector2(insetAtStart, 0),
            density * new Vector2(1 - insetAtStart, 0),
            density * new Vector2(1 - insetAtEnd, -1),
            density * new Vector2(insetAtEnd, -1),
        ];

        // The normals are still empty. They are calculated when the whole block is complete.
        return Subdivide == 0
            ? new Mesh { Vertices = corners, Uv = uvs, Normals = new Vector3[4], Triangles = [0, 1, 3, 1, 2, 3] }
            : Smooth(CellsAlong(sideWidth), CellsAlong(sideHeight), corners, uvs);

        int CellsAlong(float length) => Steps.LimitAcross((int)(Subdivide * MathF.Floor(length)));
    }

    /// <summary>Builds a face that is subdivided into a grid of cells.</summary>
    private static Mesh Smooth(int xSegments, int ySegments, Vector3[] corners, Vector2[] uvs)
    {
        return GenerateGrid(
            Corner, ySegments + 1, xSegments + 1,
            smoothW: true, smoothH: true, wrapW: false, wrapH: false, clockWise: true, adjustNormals: false);

        VertexResult Corner(int row, int column)
        {
            var (x, y) = ((float)column / xSegments, (float)row / ySegments);
            return new VertexResult(BlerpVector3(corners, x, y), BlerpVector2(uvs, x, y));
        }

        // Bilinear interpolation between the four corners.
        static Vector3 BlerpVector3(Vector3[] quad, float x, float y) =>
            Vector3.Lerp(Vector3.Lerp(quad[0], quad[1], x), Vector3.Lerp(quad[3], quad[2], x), y);

        static Vector2 BlerpVector2(Vector2[] quad, float x, float y) =>
            Vector2.Lerp(Vector2.Lerp(quad[0], quad[1], x), Vector2.Lerp(quad[3], quad[2], x), y);
    }

    protected override void setMesh(Mesh mesh)
    {
        var filter = GetComponent<MeshFilter>();

        // A block with a mesh but without a collider is scenery. Neither it nor its copies may get a collider.
        var isScenery = filter?.SharedMesh is not null && GetComponent<Collider>() is null;
        if (!isScenery) ReplaceCollider(mesh);
        filter?.SharedMesh = mesh;
    }

    private void ReplaceCollider(Mesh mesh)
    {
        // Keep the friction and bounce of the old collider: blocks that change them do so only once, when the level starts.
        var surface = GetComponent<Collider>()?.Surface;
        foreach (var old in SceneObject.GetComponents<Collider>()) DestroyNow(old);
        Collider collider = IsBox ? AddBoxCollider() : AddMeshCollider(mesh);
        if (surface is not null) collider.Surface = surface;
    }

    private BoxCollider AddBoxCollider()
    {
        var box = SceneObject.AddComponent<BoxCollider>();
        box.Center = new Vector3(0.5f, -Height / 2, -0.5f);
        box.Size = new Vector3(1, Height, 1);
        return box;
    }

    private MeshCollider AddMeshCollider(Mesh mesh)
    {
        var collider = SceneObject.AddComponent<MeshCollider>();
        collider.Mesh = mesh;
        return collider;
    }
}
