/*
 * Builds the scene objects for the track pieces and registers their build functions under
 * "Static/" paths. Register walks a table of ids, and each entry leads to one build method. Most
 * of these go through MakePiece, which adds a collider and a component that generates the mesh;
 * the others start from BlockTemplate directly and add what they need. The order is the same
 * throughout: make the block, add the component, set its defaults if it has any, and only then
 * attach a settings fragment or call BindFields. SmoothCurve and GutterProfile supply the curves
 * that several pieces share.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the track pieces, with useful default values.</summary>
internal static class TrackTemplates
{
    /// <summary>
    /// The id serves twice: as the last part of the registry path and as the argument of the build
    /// function. "Rail", for example, is registered as "Static/Rail" and built by MakeRail("Rail").
    /// Entries that need only a component type and materials, or one setting, are written as
    /// lambdas here.
    /// </summary>
    private static readonly (string Id, Func<string, SceneObject> Build)[] all =
    [
        ("Block", id => MakeWithBoundFields<ProceduralBlock>(id, "block", Floor, Medium)),
        ("BlockAlt", id => MakeWithBoundFields<ProceduralBlock>(id, "block", TemplateMaterials.FloorAlt, Light)),
        ("BoxCurve", MakeBoxCurve),
        ("Disc", MakeDisc),
        ("Cone", id => MakeWithFragment<ProcedularConeBlock, ProceduralConeBlockFragment>(id, Light)),
        ("Curve", id => MakeWithFragment<ProceduralCurve, ProceduralCurveFragment>(id, curve => curve.segments = 12, Floor, Medium)),
        ("EasySlide", MakeEasySlide),
        ("FreeSlide", MakeFreeSlide),
        ("SlideBlock", MakeSlideBlock),
        ("StraightSlide", MakeStraightSlide),
        ("Rail", MakeRail),
        ("RailBlock", MakeRailBlock),
        ("Tube", MakeTube),
        ("Quad", id => MakePatch<Quad>(id, "quad")),
        ("Decal", id => MakePatch<Decal>(id, "decal")),
        ("Cloth", MakeCloth),
        ("MeshCut", MakeMeshCut),
    ];

    /// <summary>
    /// These three are properties, so a material is fetched from TemplateMaterials when a piece is
    /// built and not when this class is initialized.
    /// </summary>
    private static Material Floor => TemplateMaterials.Floor;
    private static Material Light => TemplateMaterials.Light;
    private static Material Medium => TemplateMaterials.Medium;

    public static void Register()
    {
        // Only registers a closure for each entry. Nothing is built until the registry calls it,
        // and every call builds a new object.
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    /// <summary>Makes a block with a procedural track piece, which generates its own mesh and collider.</summary>
    private static SceneObject MakePiece<T>(string id, params Material[] materials) where T : ProceduralBase, new()
    {
        // Shared first step of both helpers below. It sets no values on the piece, so the caller
        // has to configure it afterwards.
        var block = BlockTemplate.Make(id);
        block.Layer = Layers.Ground;
        block.AddComponent<MeshCollider>();
        block.AddComponent<T>();
        return block.WithRenderer(materials);
    }

    /// <summary>
    /// Shortcut for pieces that keep the defaults of their component: it passes a configure action
    /// that does nothing.
    /// </summary>
    private static SceneObject MakeWithFragment<TPiece, TFragment>(string id, params Material[] materials)
        where TPiece : ProceduralBase, new() where TFragment : PieceFragment<TPiece>, new() =>
        MakeWithFragment<TPiece, TFragment>(id, _ => { }, materials);

    /// <summary>Makes a track piece that has its own type of fragment for the settings in the level editor.</summary>
    private static SceneObject MakeWithFragment<TPiece, TFragment>(string id, Action<TPiece> configure, params Material[] materials)
        where TPiece : ProceduralBase, new() where TFragment : PieceFragment<TPiece>, new()
    {
        var block = MakePiece<TPiece>(id, materials);
        // MakePiece has just added this component, so the lookup can't return null. The fragment
        // follows after the configuration and so joins a piece that already has its template
        // values.
        configure(block.GetComponent<TPiece>()!);
        block.AddComponent<TFragment>();
        return block;
    }

    /// <summary>
    /// Shortcut without configuration, for blocks that differ only in their materials.
    /// </summary>
    private static SceneObject MakeWithBoundFields<T>(string id, string name, params Material[] materials)
        where T : ProceduralBase, new() =>
        MakeWithBoundFields<T>(id, name, _ => { }, materials);

    /// <summary>Makes a track piece whose settings are its properties with a <see cref="BuilderFieldAttribute"/>.</summary>
    /// <param name="name">Must never change, because levels store the settings under this name.</param>
    private static SceneObject MakeWithBoundFields<T>(string id, string name, Action<T> configure, params Material[] materials)
        where T : ProceduralBase, new()
    {
        var block = MakePiece<T>(id, materials);
        var piece = block.GetComponent<T>()!;
        // Runs before BindFields, so the piece has its template values by the time its properties
        // are bound.
        configure(piece);
        block.BindFields(name, piece);
        return block;
    }

    /// <summary>A left turn of 90 degrees.</summary>
    private static SceneObject MakeBoxCurve(string id) => MakeWithBoundFields<ProceduralBoxCurve>(id, "boxcurve", curve =>
    {
        // The usual handle length for a quarter circle: about 0.5523 times the radius.
        const float radius = 6, handle = 3.3137088f;
        // The curve leaves the origin along +z and arrives at (-6, 0, 6) moving along -x, so the
        // centre of the turn is (-6, 0, 0). Handles are relative to their point: the second one
        // points back to +x, against the direction of travel. If the radius changes, the handle
        // has to change in proportion: 6 * 0.5523 = 3.3137.
        curve.Curve = new BezierCurve(
        [
            new BezierPoint(Vector3.Zero, default, new Vector3(0, 0, handle)),
            new BezierPoint(new Vector3(-radius, 0, radius), new Vector3(handle, 0, 0)),
        ]);
        curve.Size = new Vector2(4, 0.5f);
        // Minus half of the width of 4 set above. A different width needs a different offset to
        // keep this relation.
        curve.Offset = new Vector2(-2, 0);
        curve.Segments = new Vector2(14, 1);
        // Selects every side that the piece offers. The spread makes a new collection, so the
        // selection doesn't share the list of options.
        curve.RenderSides.selectedOptions = [.. curve.RenderSides.options];
    }, Floor, Medium);

    /// <summary>
    /// Passes three materials, one more than the sloped pieces, with Light in the last two places.
    /// </summary>
    private static SceneObject MakeDisc(string id) =>
        MakeWithFragment<ProceduralCircularBlock, ProceduralCircularBlockFragment>(id, disc =>
        {
            disc.size = new Vector3(2, 0.5f, 2);
            disc.segments = 48;
        }, Floor, Light, Light);

    /// <summary>A gutter that is 10 units long and descends by 2.</summary>
    private static SceneObject MakeEasySlide(string id) => MakeWithBoundFields<ProceduralEasySlide>(id, "easyslide", slide =>
    {
        // The handles are 45 percent of the run of 10, and level, so the slide starts and ends
        // horizontally. All of the descent lies between: in the middle the curve falls 3 for every
        // 8.25 forward, about 20 degrees, while the average is about 11.
        slide.Curve = SmoothCurve(new Vector3(0, -2, 10), new Vector3(0, 0, 4.5f));
        // With the rims, the gutter is 2 * (1.5 + 0.3) = 3.6 wide.
        slide.ProfileCurve = GutterProfile(halfWidth: 1.5f, height: 1, rim: 0.3f);
        slide.Segments = new Vector2(24, 20);
        slide.UvScale = new Vector2(1, 0.6f);
        slide.Thickness = 0.5f;
        slide.RenderSides.selectedOptions = [.. slide.RenderSides.options];
    }, Floor, Light);

    /// <summary>
    /// Has the same path and cross section as MakeEasySlide, but its settings come from a fragment.
    /// The numbers are repeated here, so a change to one slide doesn't reach the other.
    /// </summary>
    private static SceneObject MakeFreeSlide(string id) =>
        MakeWithFragment<ProceduralFreeSlide, ProceduralFreeSlideFragment>(id, slide =>
        {
            slide.curve = SmoothCurve(new Vector3(0, -2, 10), new Vector3(0, 0, 4.5f));
            // GutterProfile lists its points from +x to -x. This piece gets them in the opposite
            // order.
            slide.profileCurve = GutterProfile(halfWidth: 1.5f, height: 1, rim: 0.3f).Reverse();
            slide.curveInnerSize = Vector2.One;
            slide.segments = new Vector2(24, 20);
            slide.uvScale = new Vector2(1, 0.6f);
            slide.thickness = 0.5f;
            // Starts with no axis selected.
            slide.profileFalloffCurveAxis.selectedOptions = [];
        }, Floor, Light);

    /// <summary>
    /// A descending quarter turn with a hollow surface. The sizes are set in units, while the slope
    /// and depth profiles run from 0 to 1 along x and give relative heights.
    /// </summary>
    private static SceneObject MakeSlideBlock(string id) =>
        MakeWithFragment<ProceduralSlide, ProceduralSlideFragment>(id, slide =>
        {
            slide.radius = 6;
            slide.width = 4;
            slide.angleLength = 90;
            slide.slope = 2;
            slide.depth = 1.2f;
            slide.segments = new Vector2(24, 16);
            slide.uvScale = new Vector2(1, 0.7f);
            slide.height = 0.5f;
            slide.heightProfile = Profiles.Line(1);
            // Falls from 1 to 0. Both handles are level, so the descent begins and ends flat, and
            // it passes 0.5 exactly halfway.
            slide.slopeProfile = new BezierCurve(
            [
                new BezierPoint(new Vector3(0, 1, 0), default, new Vector3(0.4f, 0, 0)),
                new BezierPoint(new Vector3(1, 0, 0), new Vector3(-0.4f, 0, 0)),
            ]);
            // A symmetric hollow: 0.5 at both edges and 0 in the middle. The handles of the middle
            // point are level and equally long, which keeps the bottom free of a kink. Those at
            // the edges point steeply down, 0.25 for 0.12 across.
            slide.depthProfile = new BezierCurve(
            [
                new BezierPoint(new Vector3(0, 0.5f, 0), default, new Vector3(0.12f, -0.25f, 0)),
                new BezierPoint(new Vector3(0.5f, 0, 0), new Vector3(-0.25f, 0, 0), new Vector3(0.25f, 0, 0)),
                new BezierPoint(new Vector3(1, 0.5f, 0), new Vector3(-0.12f, -0.25f, 0)),
            ]);
        }, Floor, Medium);

    private static SceneObject MakeStraightSlide(string id) =>
        MakeWithFragment<ProceduralSlideStraight, ProceduralSlideStraightFragment>(id, slide =>
        {
            slide.size = new Vector3(8, 0.5f, 4);
            slide.slope = 2;
            slide.segments = new Vector2(16, 2);
            slide.uvScale = new Vector2(1, 4);
            slide.simpleHeight = true;
            // Rises from 0 to 1, the reverse of the slope profile in MakeSlideBlock, and is level
            // at both ends too.
            slide.slopeProfile = new BezierCurve(
            [
                new BezierPoint(Vector3.Zero, default, new Vector3(0.45f, 0, 0)),
                new BezierPoint(new Vector3(1, 1, 0), new Vector3(-0.45f, 0, 0)),
            ]);
        }, Floor, Medium);

    /// <summary>A single rail. For a track that marbles can roll on, place two of them at a distance of 0.76.</summary>
    private static SceneObject MakeRail(string id) => MakeWithBoundFields<ProceduralRail2>(id, "rail", rail =>
    {
        // Descends by 0.5 over a run of 8. The handle of 3.6 is again 45 percent of the run.
        rail.Curve = SmoothCurve(new Vector3(0, -0.5f, 8), new Vector3(0, 0, 3.6f));
        rail.Radius = 0.11f;
    }, TemplateMaterials.Steel);

    /// <summary>A curved rail without a slope.</summary>
    private static SceneObject MakeRailBlock(string id) =>
        MakeWithFragment<ProceduralRail, ProceduralRailFragment>(id, rail =>
        {
            rail.curveSize = new Vector2(4, 4);
            rail.innerRadius = 0.11f;
            rail.segments = new Vector2(24, 12);
            rail.slope = 0;
            // Goes from (0, 0) to (1, 1) and is level at both ends. The x handle of 0.45 is
            // measured on this unit range and not on the size of the rail.
            rail.slopeProfile = SmoothCurve(new Vector3(1, 1, 0), new Vector3(0.45f, 0, 0));
        }, TemplateMaterials.Steel);

    /// <summary>A glass tube with rings around it.</summary>
    private static SceneObject MakeTube(string id)
    {
        var block = BlockTemplate.Make(id);
        // The outer surface is the visible one: only it gets a renderer. The inner surface, added
        // below, has just a mesh filter and a collider.
        var outer = AddSurface("Outer", block);
        outer.AddComponent<MeshRenderer>().SharedMaterials = [TemplateMaterials.Glass];

        // This ring stays invisible. The tube copies it for each visible ring.
        var originalRing = new SceneObject("Ring", block.Transform);
        originalRing.AddComponent<MeshFilter>();
        var ringRenderer = originalRing.AddComponent<MeshRenderer>();
        ringRenderer.SharedMaterials = [Light];
        ringRenderer.Enabled = false;

        var tube = block.AddComponent<Tube>();
        var inner = AddSurface("Inner", block);
        var visibleRings = new SceneObject("Rings", block.Transform).Transform;
        // The parts are handed over ahead of the settings, so they are in place whenever one of
        // the setters below runs.
        tube.SetParts(inner, outer, originalRing, visibleRings);
        tube.Curve = SmoothCurve(new Vector3(0, -1, 8), new Vector3(0, 0, 3.6f));
        tube.Segments = 24;
        tube.BandSegments = 12;
        tube.BandRadius = 0.1f;
        tube.Subdivide = 1.5f;
        block.AddComponent<RendererFragment>();
        block.BindFields("tube", tube);
        return block;
    }

    /// <summary>
    /// Makes a child with an empty mesh filter and a collider on the ground layer. No mesh is
    /// assigned here, and a caller that wants to see the surface has to add a renderer.
    /// </summary>
    private static SceneObject AddSurface(string name, SceneObject parent)
    {
        var root = new SceneObject(name, parent.Transform) { Layer = Layers.Ground };
        root.AddComponent<MeshFilter>();
        root.AddComponent<MeshCollider>();
        return root;
    }

    /// <summary>
    /// Unlike MakePiece, this adds no collider and doesn't set the ground layer. WithRenderer has
    /// to come first, because the next statement looks up the renderer to switch off its shadow.
    /// </summary>
    private static SceneObject MakePatch<T>(string id, string name) where T : Component, new()
    {
        var block = BlockTemplate.Make(id).WithRenderer(TemplateMaterials.Accent);
        block.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;
        block.BindFields(name, block.AddComponent<T>());
        return block;
    }

    /// <summary>A simulated cloth that hangs from its top edge, like a flag.</summary>
    private static SceneObject MakeCloth(string id)
    {
        var block = BlockTemplate.Make(id).WithRenderer(TemplateMaterials.Accent);
        var cloth = block.AddComponent<Cloth>();
        cloth.Segments = new Vector2(10, 10);
        // Replaces the selection, so the top edge is the only one chosen.
        cloth.Constrains.selectedOptions = ["Top"];
        block.BindFields("cloth", cloth);
        return block;
    }

    /// <summary>A block that cuts a hole into other blocks. Only the level editor shows it, as an outline.</summary>
    private static SceneObject MakeMeshCut(string id)
    {
        var block = BlockTemplate.Make(id);
        block.BindFields("meshcut", block.AddComponent<MeshCut>());
        return block;
    }

    /// <summary>Returns a curve from the origin to a point. At both ends, its direction is that of the handle.</summary>
    private static BezierCurve SmoothCurve(Vector3 to, Vector3 handle) =>
        new([new BezierPoint(Vector3.Zero, default, handle), new BezierPoint(to, -handle)]);

    /// <summary>Returns the cross section of a gutter: round inside, with a flat rim on each side.</summary>
    private static BezierCurve GutterProfile(float halfWidth, float height, float rim)
    {
        // All handles are horizontal, so that the walls run smoothly into the floor and the rims.
        var wallHandle = new Vector3(halfWidth * 0.2f, 0, 0);
        // Long floor handles and short wall handles make the walls steep. For a half width of 1.5
        // and a height of 1, they are 1.275 and 0.3, and halfway up the wall is still about 1.12
        // from the middle.
        var floorHandle = new Vector3(halfWidth * 0.85f, 0, 0);
        // The points run from +x to -x. Between a rim point and its wall point there are no
        // handles, which leaves the rim straight.
        return new BezierCurve(
        [
            new BezierPoint(new Vector3(halfWidth + rim, height, 0)),
            new BezierPoint(new Vector3(halfWidth, height, 0), default, -wallHandle),
            new BezierPoint(Vector3.Zero, floorHandle, -floorHandle),
            new BezierPoint(new Vector3(-halfWidth, height, 0), wallHandle),
            new BezierPoint(new Vector3(-halfWidth - rim, height, 0)),
        ]);
    }
}
