/*
 * Builds procedural pieces without a window and checks the geometry, colliders and sharing of
 * their meshes. Piece creates an object with a mesh filter and a collider, applies the test's
 * change and then builds, and MeshOf hands on the mesh that results. The two theories take
 * functions instead of meshes, because their data is collected apart from the test instance, and a
 * mesh should only be made while that instance's host exists. Pieces that do not derive from
 * ProceduralBase, like Decal and Cloth, get nothing from Build, so their tests call OnLoaded
 * themselves.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Procedural;
using Xunit;

namespace Rollendra.Game.Tests.Procedural;

public sealed class PieceTests : IDisposable
{
    private static readonly string[] sides = ["Top", "Bottom", "Front", "Back", "Left", "Right"];
    /// <summary>
    /// xUnit creates an instance of the class for each test case, so every case starts with its own
    /// host and ends it in Dispose.
    /// </summary>
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    /// <summary>
    /// The change runs before Build, so the first mesh already has the changed values. The filter
    /// and the collider are attached before the piece, so they are there when it builds.
    /// </summary>
    private static T Piece<T>(Action<T>? change = null) where T : Component, new()
    {
        var holder = new SceneObject(typeof(T).Name);
        holder.AddComponent<MeshFilter>();
        holder.AddComponent<MeshCollider>();
        var piece = holder.AddComponent<T>();
        change?.Invoke(piece);
        if (piece is ProceduralBase procedural) procedural.Build();
        return piece;
    }

    private static Mesh MeshOf<T>(Action<T>? change = null) where T : ProceduralBase, new() =>
        Piece(change).GetComponent<MeshFilter>()!.SharedMesh!;

    /// <summary>
    /// Offers all six sides and selects them all. With one side left out, a mesh would have open
    /// edges and could not pass as a solid.
    /// </summary>
    private static Options All() => new(sides, sides, true, true);

    /// <summary>
    /// A quarter turn to the left: it leaves the origin along +z and arrives at (-8, 0, 8) along
    /// -x. Handles are relative to their point, so the second one lies at (-3.6, 0, 8).
    /// </summary>
    private static readonly BezierCurve bend =
        new([new(Vector3.Zero, default, new Vector3(0, 0, 4.4f)), new(new Vector3(-8, 0, 8), new Vector3(4.4f, 0, 0))]);

    public static TheoryData<string, Func<Mesh>> SolidPieces => new()
    {
        { "block", () => MeshOf<ProceduralBlock>() },
        { "sloping block", () => MeshOf<ProceduralBlock>(block =>
            {
                block.Slope = block.Skew = 0.5f;
                block.AbsoluteHeight = true;
            })
        },
        { "fine block", () => MeshOf<ProceduralBlock>(block =>
            {
                // The uneven scale makes the sides differ in size. Where two of them meet, they
                // must still put their vertices at the same places, or the edges there do not
                // cancel out.
                block.Subdivide = 2;
                block.Transform.LocalScale = new Vector3(3, 1, 2);
            })
        },
        { "bend", () => MeshOf<ProceduralBoxCurve>(curve => (curve.Curve, curve.RenderSides) = (bend, All())) },
        { "rolled bend", () => MeshOf<ProceduralBoxCurve>(curve =>
            {
                curve.Curve = bend;
                curve.Rotate = 20;
                curve.RenderSides = All();
            })
        },
        { "slope", () => MeshOf<ProceduralBoxCurve>(curve =>
            {
                // Without handles this is a straight line, which falls by 3 over a length of 9.
                curve.Curve = new BezierCurve([new(default), new(new Vector3(0, -3, 9))]);
                curve.RenderSides = All();
            })
        },
        { "gutter", () => MeshOf<ProceduralEasySlide>(slide => slide.RenderSides = All()) },
        { "rail", () => MeshOf<ProceduralRail2>(rail => rail.Curve = bend) },
        { "flat rail", () => MeshOf<ProceduralRail>(rail => rail.innerRadius = 0.1f) },
        { "cone", () => MeshOf<ProcedularConeBlock>() },
        { "pyramid", () => MeshOf<ProcedularConeBlock>(cone => (cone.segments, cone.angleOffset) = (4, 45)) },
        { "disc", () => MeshOf<ProceduralCircularBlock>() },
        { "slice", () => MeshOf<ProceduralCircularBlock>(disc => (disc.angle, disc.slope) = (270, new Vector2(0.5f, 0))) },
    };

    [Theory]
    [MemberData(nameof(SolidPieces))]
    public void Solid_pieces_are_closed_and_face_outwards(string name, Func<Mesh> make)
    {
        // On a closed surface, two triangles use each edge in opposite directions, so the counts cancel out.
        var mesh = make();
        // Counts each edge by direction. One triangle sets (p, q) to 1 and (q, p) to -1, and a
        // neighbour that runs from q to p brings both back to 0. A missing neighbour leaves 1 and
        // -1, and one that faces the wrong way leaves 2 and -2.
        var edges = new Dictionary<(Vector3, Vector3), int>();
        var volume = 0f;
        // Corners are compared by position and not by index, because faces with different normals
        // have separate vertices at the same place. By index, every sharp edge would look open.
        var corners = mesh.Triangles.Select(i => Rounded(mesh.Vertices[i])).ToArray();
        for (var i = 0; i < corners.Length; i += 3)
        {
            var a = corners[i];
            var b = corners[i + 1];
            var c = corners[i + 2];
            // The signed volume of the tetrahedron between the triangle and the origin; for the
            // corners (1, 0, 0), (0, 1, 0) and (0, 0, 1) it is 1/6. Over a closed surface the
            // parts outside cancel out and the enclosed volume remains, which is negative if the
            // triangles face inwards.
            volume += Vector3.Dot(a, Vector3.Cross(b, c)) / 6;
            foreach (var (from, to) in new[] { (a, b), (b, c), (c, a) })
            {
                // A triangle may collapse to a line. Of the corners a, a, b only the edges from a
                // to b and from b to a remain, and these cancel each other.
                if (from.Equals(to)) continue;
                edges[(from, to)] = edges.GetValueOrDefault((from, to)) + 1;
                edges[(to, from)] = edges.GetValueOrDefault((to, from)) - 1;
            }
        }

        Assert.True(volume > 0.01f, $"{name} is turned inside out: {volume}");
        Assert.All(edges, edge => Assert.Equal(0, edge.Value));
    }

    /// <summary>
    /// Rounding to thousandths joins points that were calculated in different ways. Adding 0 turns
    /// -0, as from -0.0004, into 0, so that both zeros give the same key.
    /// </summary>
    private static Vector3 Rounded(Vector3 v) => new(MathF.Round(v.x, 3) + 0f, MathF.Round(v.y, 3) + 0f, MathF.Round(v.z, 3) + 0f);

    [Fact]
    public void Equal_pieces_share_one_mesh_and_keep_it_until_a_value_changes()
    {
        var first = Piece<ProceduralBlock>();
        var second = Piece<ProceduralBlock>();
        var mesh = first.GetComponent<MeshFilter>()!.SharedMesh;
        // Piece attached a MeshCollider, but a plain block is a box, so Build has replaced it by
        // the simpler collider.
        var collider = first.GetComponent<Collider>();
        Assert.Same(mesh, second.GetComponent<MeshFilter>()!.SharedMesh);
        Assert.IsType<BoxCollider>(collider);

        // Building again with equal values must leave the collider alone, not just make an equal
        // one.
        first.Build();
        Assert.Same(collider, first.GetComponent<Collider>());

        first.OnLoaded();
        // Once the piece is loaded, setting a property is enough to rebuild it, without a call of
        // Build.
        first.Slope = 0.5f;
        Assert.NotSame(mesh, first.GetComponent<MeshFilter>()!.SharedMesh);
        // Single also proves that the box is gone: a box left beside the mesh would still hold up
        // marbles above the slope.
        Assert.IsType<MeshCollider>(Assert.Single(first.SceneObject.GetComponents<Collider>()));
        // The second block still uses the plain mesh, so the first one gets that same instance
        // back.
        first.Slope = 0;
        Assert.Same(mesh, first.GetComponent<MeshFilter>()!.SharedMesh);
    }

    [Fact]
    public void The_ends_of_a_bend_fit_straight_pieces()
    {
        var mesh = MeshOf<ProceduralBoxCurve>(curve =>
        {
            curve.Curve = bend;
            curve.Size = new Vector2(0.5f, 1);
            curve.Offset = new Vector2(2, 0.5f);
            curve.RenderSides = All();
        });

        // It begins at z = 0 and ends at x = -8.
        var ends = new[] { (2, 0f, Vector3.Right, Vector3.Back), (0, -8f, Vector3.Forward, Vector3.Left) };
        // The axis is an index into the vector, 2 for z and 0 for x. The offset shifts the profile
        // only within the plane of each end, so both planes stay where the curve begins and ends.
        foreach (var (axis, at, side, outwards) in ends)
        {
            // The comparison is exact on purpose: a vertex that is off by a rounding error is not
            // found, and the count below fails.
            var end = Enumerable.Range(0, mesh.Vertices.Length).Where(i => mesh.Vertices[i][axis] == at).ToArray();
            Assert.Equal(4 * 3, end.Length); // 4 corners, at each of which 3 faces meet
            // These are the normals that a straight neighbour has at the joint. One that leans
            // with the bend would make the light change visibly there.
            Vector3[] straight = [Vector3.Up, Vector3.Down, side, -side, outwards];
            Assert.All(end, i => Assert.True(Array.Exists(straight, normal => normal == mesh.Normals[i]), $"{mesh.Normals[i]}"));
        }
    }

    public static TheoryData<string, Func<Mesh>> OddPieces
    {
        get
        {
            // The curves are degenerate in different ways: no points, no length, a turn by 180
            // degrees, and a constant height of 0.3, which gives a slope profile no range to scale
            // by.
            var none = new BezierCurve([]);
            var point = new BezierCurve([new(Vector3.One)]);
            var back = new BezierCurve([new(default), new(new Vector3(0, 0, 5)), new(default)]);
            var level = new BezierCurve(
                [new(new Vector3(0, 0.3f, 0), default, Vector3.Right * 0.3f), new(new Vector3(1, 0.3f, 0), Vector3.Left * 0.3f)]);
            var nothing = Vector2.Zero;
            // Neither NaN nor a negative number is usable as a count of steps.
            var wild = new Vector2(float.NaN, -5);
            return new()
            {
                { "bend along nothing", () => MeshOf<ProceduralBoxCurve>(curve => curve.Curve = none) },
                { "bend along a point", () => MeshOf<ProceduralBoxCurve>(curve => curve.Curve = point) },
                { "bend there and back", () => MeshOf<ProceduralBoxCurve>(curve => (curve.Curve, curve.Segments) = (back, nothing)) },
                { "gutter without a profile", () =>
                    MeshOf<ProceduralEasySlide>(slide => (slide.ProfileCurve, slide.Segments) = (none, wild)) },
                { "gutter upright", () =>
                    MeshOf<ProceduralEasySlide>(slide => slide.Curve = new BezierCurve([new(default), new(new Vector3(0, 9, 0))])) },
                { "free slide of wild steps", () =>
                    MeshOf<ProceduralFreeSlide>(slide => (slide.segments, slide.profileFalloffCurve) = (wild, none)) },
                { "slide without profiles", () => MeshOf<ProceduralSlide>(slide =>
                    {
                        slide.depthProfile = none;
                        slide.slopeProfile = back;
                        slide.segments = nothing;
                    })
                },
                { "slide on one height", () => MeshOf<ProceduralSlide>(slide => slide.slopeProfile = level) },
                { "straight slide on one height", () => MeshOf<ProceduralSlideStraight>(slide => slide.slopeProfile = level) },
                { "slide without room below", () => MeshOf<ProceduralSlide>(slide => slide.heightOffset = new Vector4(9, 9, 9, 9)) },
                { "straight slide without size", () =>
                    MeshOf<ProceduralSlideStraight>(slide => (slide.size, slide.segments) = (default, wild)) },
                { "rail there and back", () => MeshOf<ProceduralRail>(rail => (rail.curveXZ, rail.segments) = (back, nothing)) },
                { "rail of a point", () => MeshOf<ProceduralRail2>(rail => (rail.Curve, rail.Segments) = (point, 0)) },
                { "short rail", () =>
                    MeshOf<ProceduralRail2>(rail => rail.Curve = new BezierCurve([new(default), new(new Vector3(0.1f, 0, 0))])) },
                { "ramp without steps", () => MeshOf<ProceduralCurve>(curve => (curve.segments, curve.radius) = (-1, 0)) },
                { "disc without steps", () => MeshOf<ProceduralCircularBlock>(disc => (disc.segments, disc.angle) = (0, -400)) },
                { "cone without steps", () => MeshOf<ProcedularConeBlock>(cone => cone.segments = 0) },
                { "mirrored block of many cells", () => MeshOf<ProceduralBlock>(block =>
                    {
                        // The piece has to limit the number of cells itself, or this would exhaust
                        // the memory. The negative scale also mirrors all three axes.
                        block.Subdivide = int.MaxValue;
                        block.Transform.LocalScale = -Vector3.One;
                    })
                },
            };
        }
    }

    [Theory]
    [MemberData(nameof(OddPieces))]
    public void Unusual_values_give_a_small_piece_or_none(string name, Func<Mesh> make)
    {
        var mesh = make();
        // A comparison with NaN is false, so the limit on the length rejects broken vertices as
        // well as distant ones. An empty mesh passes, but a missing one does not.
        Assert.True(mesh.Vertices.All(vertex => vertex.Length < 1000) && mesh.Normals.All(normal => normal.IsFinite), name);

        // The physics must cope with every mesh that results.
        host.Step(0.1f);
    }

    [Fact]
    public void A_tube_has_two_surfaces_and_rings_with_one_mesh()
    {
        Templates.AllTemplates.Register();
        var tube = TemplateRegistry.Create("Static/Tube").GetComponent<Tube>()!;
        tube.OnLoaded();

        // Later changes replace the rings.
        tube.Bands = 1;
        tube.BandRadius = 0.2f;
        tube.Bands = 5;
        host.Step();

        // ToDictionary throws if a name occurs twice, so a surface left over from an earlier build
        // would fail here.
        var surfaces = tube.GetComponentsInChildren<MeshCollider>().ToDictionary(collider => collider.Name, collider => collider.Mesh!);
        // Both surfaces lie in the same place and differ in the side they face, so a marble can
        // touch the tube from within and from outside.
        Assert.Equal(surfaces["Outer"].Vertices, surfaces["Inner"].Vertices);
        Assert.Equal(surfaces["Outer"].Normals[0], -surfaces["Inner"].Normals[0]);
        var rings = tube.GetComponentsInChildren<MeshRenderer>().Where(ring => ring.Name == "Ring" && ring.Enabled).ToArray();
        Assert.Equal(5, rings.Length);
        Assert.Single(rings.Select(ring => ring.GetComponent<MeshFilter>()!.SharedMesh).Distinct());
        Assert.True(rings[^1].Transform.LocalPosition == new Vector3(0, -1, 8)); // the end of the template's curve

        var materials = tube.GetComponent<RendererFragment>()!.Materials;
        var gold = new Material(Material.Standard, "Gold");
        // A new array is assigned instead of changing entries in place. The rings, which the tube
        // made itself, must follow without being built again.
        materials.Value = Array.ConvertAll(materials.Value, entry => entry with { Material = gold });
        Assert.All(rings, ring => Assert.Same(gold, ring.SharedMaterial));
    }

    /// <summary>The cache holds the vertices: 4 corners, or those of 16 by 16 cells after a projection.</summary>
    [Fact]
    public void A_projected_decal_is_loaded_from_its_cache()
    {
        // The top of a block is at the height of its position, so the floor's surface lies at
        // -0.5.
        var floor = Piece<ProceduralBlock>(block => block.Transform.LocalPosition = new Vector3(-1, -0.5f, 2));
        floor.Transform.LocalScale = new Vector3(4, 1, 4);
        var decal = Piece<Decal>();
        decal.OnLoaded();
        Assert.Equal(4, decal.Cache.Length);

        decal.Project();
        // 16 cells in a row have 17 vertices, which makes 289 in all.
        Assert.Equal(17 * 17, decal.Cache.Length);
        Assert.All(decal.Cache, position => Assert.Equal(-0.5f + 0.01f, position.y, 3)); // just above the floor

        // Without a floor a new projection could not find these heights, so the second decal can
        // only have them from the cache.
        EngineObject.DestroyNow(floor.SceneObject);
        var loaded = Piece<Decal>(other => other.Cache = decal.Cache);
        loaded.OnLoaded();
        Assert.Equal(decal.Cache, loaded.GetComponent<MeshFilter>()!.SharedMesh!.Vertices);

        // A cache of the wrong size is ignored.
        var damaged = Piece<Decal>(other => other.Cache = decal.Cache[..100]);
        // 100 positions do not fill the grid of 289, so the decal falls back to its 4 corners.
        damaged.OnLoaded();
        Assert.Equal(4, damaged.Cache.Length);
    }

    [Fact]
    public void Cloth_hangs_from_the_edge_that_holds_it()
    {
        var cloth = Piece<Cloth>(sheet => sheet.Constrains = new Options(["Top"], ["Top"], true, true));
        cloth.OnLoaded();
        // Three seconds give the sheet time to swing down from its level start.
        host.Step(3);

        // The first 5 vertices are one side, which is 2 long and may stretch by a tenth.
        var vertices = cloth.GetComponent<MeshFilter>()!.SharedMesh!.Vertices;
        var (free, held) = (vertices[0], vertices[4]);
        Assert.Equal(new Vector3(0, 0, 2), held);
        // A length of 2 and a tenth more give the limit of 2.2. The upper bound shows that the
        // corner really fell.
        Assert.InRange(free.y, -2.2f, -0.5f);
        Assert.InRange((free - held).Length, 0.5f, 2.2f);
    }

    [Fact]
    public void Cloth_moves_with_its_parent_if_that_is_moved_after_loading()
    {
        var cloth = Piece<Cloth>(sheet => sheet.Constrains = new Options(["Top"], ["Top"], true, true));
        var parent = new SceneObject("Group").Transform;
        cloth.Transform.SetParent(parent);
        cloth.OnLoaded();
        parent.Position = new Vector3(50, 0, 0);
        parent.LocalScale = Vector3.One * 3;
        host.Step(0.1f);

        // This corner has hardly moved, relative to the cloth.
        var corner = cloth.GetComponent<MeshFilter>()!.SharedMesh!.Vertices[0];
        // Vertices are relative to the cloth, and this one starts at its origin. Had it stayed
        // behind in the world, it would now be at -50 / 3, about 16.7 away.
        Assert.InRange(corner.Length, 0, 0.3f);
    }

    [Fact]
    public void A_free_slide_that_doubles_back_stays_upright()
    {
        // The curve leaves the top along +x and comes back along -x. At half its height it is at x
        // = 3 and points straight down, which is where a slide could flip over.
        var handle = new Vector3(4, 0, 0);
        var mesh = MeshOf<ProceduralFreeSlide>(slide =>
        {
            slide.curve = new BezierCurve([new BezierPoint(new Vector3(0, 6, 0), default, handle), new BezierPoint(Vector3.Zero, handle)]);
            slide.profileFalloffCurveAxis = new Options(["X"], selectedOptions: [], true, true); // a constant profile
        });

        // Upside down, the surface would reach below the curve's lower end.
        Assert.All(mesh.GetTriangles(0), corner => Assert.True(mesh.Vertices[corner].y > -0.01f));
    }

    [Fact]
    public void Only_the_present_mesh_of_a_changed_piece_stays_in_memory()
    {
        var slide = Piece<ProceduralFreeSlide>();
        // Each thickness from 1.01 to 1.2 needs a mesh of its own, so nothing is shared between
        // the steps.
        var states = Enumerable.Range(1, 20).Select(Drag).ToArray();
        GC.Collect();
        Assert.Same(states[^1], Assert.Single(states, state => state.IsAlive));

        // A separate method keeps the meshes out of the test's own variables, which could
        // otherwise hold one of them during the collection.
        WeakReference Drag(int step)
        {
            slide.thickness = 1 + step / 100f;
            slide.Build();
            host.Step();
            return new WeakReference(slide.GetComponent<MeshFilter>()!.SharedMesh);
        }
    }
}
