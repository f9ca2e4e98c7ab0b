using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Physics;

/// <summary>What a collider makes of a mesh.</summary>
internal enum MeshUse
{
    /// <summary>Its triangles as they are.</summary>
    Triangles,

    /// <summary>The triangles of its convex hull, as ground.</summary>
    HullSides,

    /// <summary>Its convex hull as a single solid, for triggers and bodies that tumble.</summary>
    Hull,
}

/// <summary>
/// Caches the solver's forms of meshes. Colliders with the same mesh and scale share a form, which is freed together with the mesh.
/// </summary>
internal static class MeshForms
{
    private const int MostScales = 32;
    private static readonly ConditionalWeakTable<Mesh, Known> known = [];

    private static readonly Vector3[] corners =
        [new(-1, -1, -1), new(1, -1, -1), new(-1, 1, -1), new(1, 1, -1), new(-1, -1, 1), new(1, -1, 1), new(-1, 1, 1), new(1, 1, 1)];
    private static readonly int[] boxSides =
        [0, 2, 3, 0, 3, 1, 5, 7, 6, 5, 6, 4, 4, 6, 2, 4, 2, 0, 1, 3, 7, 1, 7, 5, 2, 6, 7, 2, 7, 3, 4, 0, 1, 4, 1, 5];

    private sealed class Known
    {
        public int Version = -1;
        public Bounds Bounds;
        public readonly List<(Stretch Stretch, MeshUse Use, Form? Form)> Forms = [];
    }

    /// <param name="former">The collider's previous form, dropped so that a growing collider doesn't leave a form of each size.</param>
    public static Form? Of(Mesh mesh, in Stretch stretch, MeshUse use, Form? former)
    {
        var forms = Fresh(mesh).Forms;
        foreach (var (knownStretch, knownUse, form) in forms)
            if (knownUse == use && knownStretch.IsNear(stretch)) return form;

        for (var i = forms.Count - 1; i >= 0; i--)
            if (former is not null && forms[i].Form == former) forms.RemoveAt(i);
        var made = Make(mesh, stretch, use);
        if (forms.Count == MostScales) forms.RemoveAt(0);
        forms.Add((stretch, use, made));
        return made;
    }

    public static Bounds BoundsOf(Mesh mesh) => Fresh(mesh).Bounds;

    /// <summary>Returns what is cached for the mesh, and clears it first if the mesh has changed.</summary>
    private static Known Fresh(Mesh mesh)
    {
        var entry = known.GetOrCreateValue(mesh);
        if (entry.Version == mesh.Version) return entry;

        entry.Version = mesh.Version;
        entry.Forms.Clear();
        entry.Bounds = Bounds.Around(mesh.Vertices);
        return entry;
    }

    private static Form? Make(Mesh mesh, in Stretch stretch, MeshUse use)
    {
        var vertices = new Vector3[mesh.Vertices.Length];
        for (var i = 0; i < vertices.Length; i++) vertices[i] = stretch.Apply(mesh.Vertices[i]);
        return Make(vertices, mesh.Triangles, stretch.IsMirrored, use);
    }

    public static Form? OfBox(Maths.Vector3 size, Stretch stretch, bool convex)
    {
        Vector3 half = size * 0.5f;
        var vertices = Array.ConvertAll(corners, corner => stretch.Apply(corner * half));
        return Make(vertices, boxSides, stretch.IsMirrored, convex ? MeshUse.Hull : MeshUse.Triangles);
    }

    private static Form? Make(Vector3[] vertices, int[] triangles, bool mirrored, MeshUse use)
    {
        if (use == MeshUse.Triangles) return Sides(vertices, triangles, mirrored);

        var finite = Array.FindAll(vertices, vertex => float.IsFinite(vertex.X + vertex.Y + vertex.Z));
        if (use == MeshUse.Hull) return finite.Length == 0 ? null : HullForm.Round(finite);
        return MeshForm.Of(Hull.Sides(finite));
    }

    private static MeshForm? Sides(Vector3[] vertices, int[] triangles, bool mirrored)
    {
        var corners = new List<Vector3>(triangles.Length);
        AddCorners(vertices, triangles, mirrored, corners);
        return MeshForm.Of(CollectionsMarshal.AsSpan(corners));
    }

    public static void AddCorners(ReadOnlySpan<Vector3> vertices, int[] triangles, bool mirrored, List<Vector3> corners)
    {
        for (var i = 0; i + 2 < triangles.Length; i += 3)
        {
            var a = triangles[i];
            var b = triangles[i + 1];
            var c = triangles[i + 2];
            if ((uint)a >= vertices.Length || (uint)b >= vertices.Length || (uint)c >= vertices.Length) continue;
            corners.Add(vertices[a]);
            corners.Add(vertices[mirrored ? c : b]);
            corners.Add(vertices[mirrored ? b : c]);
        }
    }
}
