/*
 * Builds a marble track out of boxes, swept meshes and lathed shapes, with four marbles and their
 * cameras at a place chosen by name. Build first stores the palette in a static field that the
 * geometry methods read, then lays the track, slide and props, and after that adds the marbles,
 * whose positions the effects and most cameras depend on. The route goes from height 12 over a
 * drop to 9, down the slide to 7 and over rails to the finish at 5.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;
using static Rollendra.Tools.Galleries.SceneParts;

namespace Rollendra.Tools.Galleries;

/// <summary>A small track with everything that a level shows, by which the look of the game is judged.</summary>
public static class LookTrack
{
    /// <summary>
    /// The z of the centre line that the arena, the rails and the finish share. The slide ends on
    /// it too, at 24 + 8 = 32.
    /// </summary>
    private const float Platform = 32;
    private static Palette colors = Palette.Blue;

    /// <summary>The positions of the four marbles, by the name of the place that the cameras show.</summary>
    private static readonly Dictionary<string, Func<Vector3[]>> places = new()
    {
        ["start"] = () => [On(-1.95f, 12, -0.4f), On(-0.65f, 12, -0.4f), On(0.65f, 12, -0.4f), On(1.95f, 12, -0.4f)],
        ["close"] = () => places!["start"](),
        ["drop"] = () => [On(-0.3f, 9, 17.2f), On(1.59f, 9, 20.6f), On(0.9f, 12, 10.4f), new Vector3(0.35f, 11.3f, 15.1f)],
        ["slide"] = () => [OnSlide(0.36f, 0.55f), OnSlide(0.13f, -0.7f), On(0.9f, 9, 23), OnSlide(0.72f, 0.2f)],
        ["arena"] = () => [On(-15.4f, 7, 31.4f), On(-11.6f, 7, 31.1f), On(-18.9f, 7, 30.4f), On(-8.8f, 7, 32.9f)],
        ["finish"] = () => [On(-39.5f, 5, 32.4f), On(-34.2f, 5, 31.2f), new Vector3(-29.2f, 5.9f, 32), On(-41.2f, 5, 30.3f)],
        ["split"] = () => [OnSlide(0.36f, 0.55f), On(0.8f, 12, 9.6f), On(-15.4f, 7, 31.4f), On(-39.5f, 5, 32.4f)],
    };

    /// <summary>
    /// These keys are the names that Build accepts. The values are functions because "close" looks
    /// up "start" in the same dictionary, whose field is still null while the initializer runs.
    /// </summary>
    public static IEnumerable<string> Places => places.Keys;

    public static void Build() => Build("drop", Palette.Blue);

    /// <summary>
    /// An unknown place throws KeyNotFoundException, but not until the marbles are due, when the
    /// scenery has already been made.
    /// </summary>
    public static void Build(string place, Palette palette)
    {
        colors = palette;
        Atmosphere.UseBackground(palette.Background);
        Atmosphere.FogStart = 39;
        Atmosphere.FogEnd = 69;
        Light.MakeSun();
        Track();
        Slide();
        Things();
        var marbles = Marbles(places[place]());
        foreach (var marble in marbles)
        {
            // The else belongs to this test, so a marble in one of the two start views gets a ring
            // and no dust.
            if (place is "start" or "close") Slot(marble);
            else if (marble.Look is MarbleLook.Glass or MarbleLook.Metal) Dust(marble);
            if (place == "drop" && marble.Look == MarbleLook.Metal) Grind(marble);
        }

        Cameras(place, marbles);
        LevelStage.Build();
    }

    /// <summary>
    /// The given y is that of the floor. 0.41 is the default radius in SceneParts.Marble, so a
    /// floor at 12 puts the centre at 12.41 and the marble just touches it.
    /// </summary>
    private static Vector3 On(float x, float y, float z) => new(x, y + 0.41f, z);

    private static MarbleRenderer[] Marbles(Vector3[] positions)
    {
        uint[] players = [0xFF3333, 0x3333FF, 0xFFFF33, 0x5CB725];
        return [.. positions.Select((position, i) =>
        {
            // The index picks both the look and the colour, so a fifth position would run past the
            // end of players.
            var marble = Marble(position, (MarbleLook)i, Color.Rgb(players[i]));
            marble.Transform.Rotation = System.Numerics.Quaternion.CreateFromYawPitchRoll(0.5f + i, 0.6f + i * 0.4f, 0.35f);
            return marble;
        })];
    }

    /// <summary>A ring in the player's colour, on which a marble waits for the start.</summary>
    private static void Slot(MarbleRenderer marble)
    {
        var ring = MeshShapes.Lathe("Slot", [new(0.56f, 0), new(0.46f, 0)], 32);
        // The centre is 0.41 above the floor, so going down 0.4 leaves the ring 0.01 above it and
        // keeps the two surfaces from flickering.
        Show(ring, marble.Transform.Position - new Vector3(0, 0.4f, 0), new Material(Material.Unlit) { Color = marble.Color });
    }

    private static void Dust(MarbleRenderer marble)
    {
        var dust = EffectTemplates.DustTrail();
        dust.StartExtents = new Vector3(0.2f, 0.05f, 0.9f);
        dust.StartShape = EmissionShape.Box;
        dust.Rate = 14;
        dust.Transform.Position = marble.Transform.Position + new Vector3(0, -0.3f, -1);
    }

    /// <summary>A metal marble strikes sparks where it scrapes along a rim; this one does so all the time.</summary>
    private static void Grind(MarbleRenderer marble)
    {
        var sparks = EffectTemplates.Sparks();
        sparks.Emission = true;
        sparks.Rate = 90;
        // 0.39 is just inside the radius of 0.41, so the sparks start at the marble's +x side. At
        // x 1.59 that is 1.98, right by the lane's rim at 2.
        sparks.Transform.SetPositionAndRotation(marble.Transform.Position + new Vector3(0.39f, 0, -0.1f), Quaternion.Euler(-25, 205, 0));
    }

    private static void Cameras(string place, MarbleRenderer[] marbles)
    {
        var offset = new Vector3(9, 14, -9);
        if (place == "close")
        {
            // Aimed near the middle of the row, because marbles[0], which Follow would put in the
            // centre, stands at its end.
            SceneParts.Camera(new Vector3(1.3f, 14.3f, -6.4f), new Vector3(0.08f, 12.33f, -0.3f), 27).BackgroundColor = colors.Background;
            return;
        }

        if (place != "split")
        {
            Follow(marbles[0]).BackgroundColor = colors.Background;
            return;
        }

        const float gap = 0.0016f;
        // Each view stops short of the middle by gap, which leaves a strip of 0.0032 between
        // neighbours, while the outer edges still reach the border: 0.5016 + 0.4984 = 1. The order
        // is that of the marbles.
        Rect[] views = [new(0, 0.5f + gap, 0.5f - gap, 0.5f - gap), new(0.5f + gap, 0.5f + gap, 0.5f - gap, 0.5f - gap),
            new(0, 0, 0.5f - gap, 0.5f - gap), new(0.5f + gap, 0, 0.5f - gap, 0.5f - gap)];
        for (var i = 0; i < 4; i++)
        {
            var camera = Follow(marbles[i]);
            camera.BackgroundColor = colors.Background;
            camera.Viewport = views[i];
        }

        Camera Follow(MarbleRenderer marble) => SceneParts.Camera(marble.Transform.Position + offset, marble.Transform.Position);
    }

    private static void Track()
    {
        Checker(-4, 4, 12, -4, 4, 2, colors.Floor, colors.FloorAlt, 0);
        Box(new(-3, 10, -3), new(3, 11.5f, 3), colors.Medium);
        Rim(new(-4.5f, 12, -4.5f), new(4.5f, 12, -4));
        Rim(new(-4.5f, 12, -4), new(-4, 12, 4));
        Rim(new(4, 12, -4), new(4.5f, 12, 4));
        // This rim and the next stop at x -2 and 2, which leaves an opening as wide as the lane
        // that starts there.
        Rim(new(-4.5f, 12, 4), new(-2, 12, 4.5f));
        Rim(new(2, 12, 4), new(4.5f, 12, 4.5f));
        Lane(false, 0, 12, 4, 14, colors.Floor);
        Box(new(-2, 9, 13), new(2, 10.5f, 14), colors.Medium);
        // Starts where the upper lane ends, but 3 units lower, which makes the drop. It ends at z
        // 24, where SlideFrame(0) begins.
        Lane(false, 0, 9, 14, 24, colors.FloorAlt);

        Lane(true, Platform, 7, -14, -8, colors.Floor);
        Checker(-24, -14, 7, Platform - 4, Platform + 4, 2, colors.Floor, colors.FloorAlt, 0);
        Box(new(-23, 5, Platform - 3), new(-15, 6.5f, Platform + 3), colors.Medium);
        Rim(new(-24, 7, Platform + 4), new(-14, 7, Platform + 4.5f));
        Rim(new(-24, 7, Platform - 4.5f), new(-14, 7, Platform - 4));
        // The rims at both ends come in two pieces, with 4 units open between them for the lane on
        // one side and the rails on the other.
        foreach (var x in (float[])[-14, -24.5f])
        {
            Rim(new(x, 7, Platform - 4.5f), new(x + 0.5f, 7, Platform - 2));
            Rim(new(x, 7, Platform + 2), new(x + 0.5f, 7, Platform + 4.5f));
        }

        // The stretch from x -24 to -32 stays open here, and Rails bridges it.
        Lane(true, Platform, 5, -36, -32, colors.Floor);
        Checker(-44, -36, 5, Platform - 4, Platform + 4, 1, colors.Finish, colors.FinishAlt, 100);
        Box(new(-43, 3, Platform - 3), new(-37, 4.5f, Platform + 3), colors.Medium);
        Rim(new(-44, 5, Platform + 4), new(-36, 5, Platform + 4.5f));
        Rim(new(-44, 5, Platform - 4.5f), new(-36, 5, Platform - 4));
        Rim(new(-44.5f, 5, Platform - 4.5f), new(-44, 5, Platform + 4.5f));
        Rim(new(-36, 5, Platform - 4.5f), new(-35.5f, 5, Platform - 2.5f));
        Rim(new(-36, 5, Platform + 2.5f), new(-35.5f, 5, Platform + 4.5f));

        Lane(true, 12, 2, -26, -4, colors.Floor);
        Lane(false, -28, 2, 14, 28, colors.FloorAlt);
        Lane(false, 12, -2, 2, 26, colors.Floor);
        Lane(true, 44, 1, -24, -6, colors.FloorAlt);
        Lane(false, -10, -6, -6, 20, colors.FloorAlt);
        (float X, float Z, float Y, int Kind)[] towers =
        [
            (-9.5f, 6, 3, 0), (-8, 15, 0, 1), (4.5f, 21, -1, 2), (-17, 22, -1, 3),
            (-29, 37.5f, -2, 0), (-18, 38.5f, -1, 1), (6, 6, 1, 3), (-36, 22, -2, 2),
        ];
        foreach (var (x, z, y, kind) in towers) Tower(x, z, y, kind);
    }

    /// <summary>
    /// The tops of the tiles are at y. Both extents should be multiples of size, since the last
    /// tile isn't cut off at x1 or z1.
    /// </summary>
    private static void Checker(float x0, float x1, float y, float z0, float z1, float size, Material even, Material odd, int shift)
    {
        for (var x = x0; x < x1; x += size)
            for (var z = z0; z < z1; z += size)
            {
                // Floor and & 1 also work below zero: with size 2, the tile at x -2, z -4 gives -1
                // - 2 = -3, which is odd. An odd shift swaps the two materials, an even one leaves
                // them as they are.
                var isEven = (((int)MathF.Floor(x / size) + (int)MathF.Floor(z / size) + shift) & 1) == 0;
                Box(new(x, y - 0.5f, z), new(x + size, y, z + size), isEven ? even : odd);
            }
    }

    /// <summary>A rim between two corners at the height of the riding surface; it stands half a unit above that surface.</summary>
    private static void Rim(Vector3 a, Vector3 b) => Box(a - new Vector3(0, 0.5f, 0), b + new Vector3(0, 0.5f, 0), colors.Light);

    /// <summary>Four units wide with rims and a beam below, along x or along z.</summary>
    private static void Lane(bool alongX, float middle, float y, float from, float to, Material floor)
    {
        // Pieces of 2 units, the last one shorter if need be: a lane from 0 to 5 would get 2, 2
        // and 1.
        for (var at = from; at < to; at += 2) Piece(at, Math.Min(at + 2, to), -2, y - 0.5f, 2, y, floor);
        Piece(from, to, -1, y - 1.5f, 1, y - 0.5f, colors.Medium);
        Piece(from, to, -2.5f, y - 0.5f, -2, y + 0.5f, colors.Light);
        Piece(from, to, 2, y - 0.5f, 2.5f, y + 0.5f, colors.Light);

        void Piece(float start, float end, float side0, float y0, float side1, float y1, Material material)
        {
            // Sides are measured from the middle line and go to z or x, so the four calls above
            // serve both directions.
            if (alongX) Box(new(start, y0, middle + side0), new(end, y1, middle + side1), material);
            else Box(new(middle + side0, y0, start), new(middle + side1, y1, end), material);
        }
    }

    /// <summary>
    /// Three columns in steps. Bit 0 of kind lines them up along z instead of x, and bit 1 makes
    /// them fall instead of rise: kind 3 at y -1 runs along z with tops at 4, 2.5 and 1.
    /// </summary>
    private static void Tower(float x, float z, float y, int kind)
    {
        float[] heights = [2, 3.5f, 5];
        for (var i = 0; i < 3; i++)
        {
            var (u, v) = (kind & 1) == 0 ? (x + i * 1.5f, z) : (x, z + i * 1.5f);
            var top = y + heights[(kind & 2) == 0 ? i : 2 - i];
            Box(new(u, y, v), new(u + 1.5f, top - 0.5f, v + 1.5f), colors.Medium);
            Box(new(u, top - 0.5f, v), new(u + 1.5f, top, v + 1.5f), i == 1 ? colors.FloorAlt : colors.Floor);
        }
    }

    /// <summary>A quarter turn that leans into the bend.</summary>
    private static SweptMesh.Frame SlideFrame(float t)
    {
        var angle = t * MathF.PI / 2;
        // Smoothstep, which is level at both ends, so the slide meets the flat lanes without a
        // kink. Halfway it gives 0.5, a fall of 1 unit.
        var fall = t * t * (3 - 2 * t);
        // Zero at the ends and 0.42 radians halfway. The sine of the float π is slightly negative,
        // and Pow would turn that into NaN, hence the Max.
        var lean = MathF.Pow(MathF.Max(0, MathF.Sin(t * MathF.PI)), 1.2f) * 0.42f;
        var outward = new Vector3(MathF.Cos(angle), 0, MathF.Sin(angle));
        // Right points away from the centre of the bend and rises with the lean, so the outer edge
        // is the higher one.
        var right = outward * MathF.Cos(lean) + Vector3.Up * MathF.Sin(lean);
        var up = Vector3.Up * MathF.Cos(lean) - outward * MathF.Sin(lean);
        // A bend of radius 8 from (0, 9, 24) to (-8, 7, 32). Lifting the middle with the lean
        // partly makes up for the inner edge sinking.
        var position = new Vector3(-8, 9 - 2 * fall + MathF.Sin(lean) * 0.9f, 24) + outward * 8;
        return new SweptMesh.Frame(position, right, up, 8 * angle);
    }

    /// <summary>
    /// A positive side lies towards the outer edge. The radius is added along the leaning up, not
    /// the world's, so the marble touches the slope. This holds on the flat part of the trough, not
    /// in its round corners.
    /// </summary>
    private static Vector3 OnSlide(float t, float side)
    {
        var frame = SlideFrame(t);
        return frame.Position + frame.Right * side + frame.Up * 0.41f;
    }

    private static void Slide()
    {
        const int steps = 28;
        var path = Enumerable.Range(0, steps + 1).Select(i => SlideFrame(i / (float)steps)).ToList();
        // The corner radius grows from 0.012 at the ends, nearly square like the lanes, to 0.412
        // halfway, about that of a marble. The number of points stays the same, as SweptMesh.Add
        // requires.
        var mesh = new SweptMesh().Add(path, i => Trough(0.012f + 0.4f * MathF.Pow(MathF.Max(0, MathF.Sin(MathF.PI * i / steps)), 0.6f)));
        // The materials follow the part numbers in Trough: 0 is the floor, 1 the rims, 2 the
        // underside.
        Show(mesh.Finish("Slide"), Vector3.Zero, colors.Floor, colors.Light, colors.Medium);
    }

    /// <summary>Floor with round corners between two rims, and a flat underside.</summary>
    private static List<SweptMesh.Point> Trough(float round)
    {
        // These match the cross-section of Lane, with 4 units between the rims and 5 overall, so
        // that the ends fit together.
        const float inner = 2, outer = 2.5f, cut = 0.07f, top = 0.5f;
        // The outline goes over the left rim, the floor and the right rim, then back underneath. A
        // segment takes the part of its first point, so where the part changes the place is listed
        // twice, and Ends on the first copy leaves out the empty segment between them.
        var shape = new List<SweptMesh.Point>
        {
            new(new(-outer, -0.5f), new(-1, 0), 1), new(new(-outer, top - cut), new(-1, 0), 1), new(new(-outer + cut, top), new(0, 1), 1),
            new(new(-inner - cut, top), new(0, 1), 1), new(new(-inner, top - cut), new(1, 0), 1),
            new(new(-inner, round), new(1, 0), 1, true),
        };
        for (var side = -1; side <= 1; side += 2)
            for (var i = 0; i <= 5; i++)
            {
                // The left corner runs from wall to floor and the right one from floor to wall,
                // which keeps the outline in order. Angle 0 is on the wall at height round, 90
                // degrees is on the floor, and the segment that joins the corners is the flat
                // floor.
                var angle = (side < 0 ? i : 5 - i) / 5f * MathF.PI / 2;
                var place = new Vector2(side * (inner - round + round * MathF.Cos(angle)), round - round * MathF.Sin(angle));
                shape.Add(new(place, new(-side * MathF.Cos(angle), MathF.Sin(angle)), 0, side > 0 && i == 5));
            }

        shape.AddRange([
            new(new(inner, round), new(-1, 0), 1), new(new(inner, top - cut), new(-1, 0), 1), new(new(inner + cut, top), new(0, 1), 1),
            new(new(outer - cut, top), new(0, 1), 1), new(new(outer, top - cut), new(1, 0), 1), new(new(outer, -0.5f), new(1, 0), 1, true),
            new(new(outer, -0.5f), new(0, -1), 2), new(new(-outer, -0.5f), new(0, -1), 2),
        ]);
        return shape;
    }

    private static void Things()
    {
        Strip(new(0, 12, 8.75f), 2.5f, 5.5f);
        Checkpoint();
        Goal();
        Rails();
        Arch();
        foreach (var place in (Vector3[])[new(-17, 7, Platform - 2), new(-20, 7, Platform + 1.6f), new(-21.5f, 7, Platform - 2)])
            Bumper(place);
        foreach (var side in (float[])[-3.4f, 3.4f]) Post(new(-36.6f, 5, Platform + side));
        Gate(new(-13.25f, 7.15f, 32.9f));
    }

    private static void Strip(Vector3 place, float width, float length)
    {
        var material = new Material(Material.SpeedStrip);
        material.SetColor("_PrimaryColor", colors.Accent.Color);
        material.SetColor("_SecondaryColor", colors.Medium.Color);
        // Raised by 0.015 so that the strip and the floor don't compete for the same depth.
        Show(FlatPlate(width, length), place + new Vector3(0, 0.015f, 0), material);
    }

    /// <summary>Its texture coordinates are in world units, as speed strips need them.</summary>
    private static Mesh FlatPlate(float width, float length)
    {
        var (x, z) = (width / 2, length / 2);
        var mesh = new Mesh("Plate")
        {
            Vertices = [new(-x, 0, -z), new(-x, 0, z), new(x, 0, z), new(x, 0, -z)],
            Uv = [new(0, 0), new(0, length), new(width, length), new(width, 0)],
            Triangles = [0, 1, 2, 0, 2, 3],
        };
        // Normals come from the vertices and triangles, so both must be set by now.
        mesh.RecalculateNormals();
        mesh.RecalculateBounds();
        return mesh;
    }

    /// <summary>A white line with a curtain of light over it.</summary>
    private static void Checkpoint()
    {
        var line = Show(MeshShapes.Quad, new(-10, 7.015f, Platform), White());
        line.Transform.LocalScale = new Vector3(0.3f, 1, 4);
        var curtain = new Material(Material.LightCurtain) { Color = colors.Accent.Color.WithAlpha(0.85f) };
        // The centre is 0.7 above the line, half the curtain's height of 1.4, so its lower edge
        // meets the line.
        var light = Show(MeshShapes.Quad, new(-10, 7.715f, Platform), curtain);
        light.Transform.LocalEulerAngles = new Vector3(-90, 90, 0);
        light.Transform.LocalScale = new Vector3(4, 1, 1.4f);
    }

    private static Material White() => new(Material.Unlit) { Color = Color.Rgb(0xF6F6F4) };

    private static void Goal()
    {
        var place = new Vector3(-40, 5.015f, Platform);
        Show(MeshShapes.Lathe("Ring", [new(1.8f, 0), new(1.55f, 0)], 48), place, White());
        Show(MeshShapes.Lathe("Ring", [new(1.45f, 0), new(1.2f, 0)], 48), place,
            new Material(Material.Unlit) { Color = colors.Accent.Color });
        var light = new Material(Material.LightCurtain) { Color = Color.White.WithAlpha(0.16f) };
        Show(MeshShapes.Lathe("Light", [new(1.8f, 0), new(1.8f, 2.6f)], 48), place, light);
    }

    private static void Rails()
    {
        // The clear gap between the rails is 0.76 - 0.22 = 0.54, less than a marble's width of
        // 0.82, so a marble can ride on both.
        foreach (var side in (float[])[-0.38f, 0.38f])
            Show(new SweptMesh().Tube([.. Enumerable.Range(0, 15).Select(i => OnRail(i, side))], 0.11f, 8).Finish("Rail"), Vector3.Zero,
                colors.Steel);
        // A crosspiece under every other point. Its top is 0.14 below the rails' centre line, just
        // clear of their radius of 0.11.
        for (var i = 1; i < 14; i += 2)
            Box(OnRail(i, 0) + new Vector3(-0.1f, -0.32f, -0.62f), OnRail(i, 0) + new Vector3(0.1f, -0.14f, 0.62f), colors.Medium);

        static Vector3 OnRail(int i, float side)
        {
            var t = i / 14f;
            // Falls 2 units by smoothstep and sags up to 0.35 more: halfway the height is 6.93 - 1
            // - 0.35 = 5.58.
            return new Vector3(-24 - 8 * t, 6.93f - 2 * t * t * (3 - 2 * t) - 0.35f * MathF.Sin(t * MathF.PI), Platform + side);
        }
    }

    private static void Arch()
    {
        const float x = -10, half = 2.75f;
        var points = Enumerable.Range(0, 5).Select(i => new Vector3(x, 6.5f + i * 0.45f, Platform - half)).ToList();
        // Starts at 1 because angle 0 would repeat the top of the first leg. Angle π is already
        // the top of the second, so that leg needs four more points, from 7.85 down to 6.5.
        points.AddRange(Enumerable.Range(1, 10).Select(i => MathF.PI * i / 10)
            .Select(angle => new Vector3(x, 8.3f + MathF.Sin(angle) * 1.5f, Platform - MathF.Cos(angle) * half)));
        points.AddRange(Enumerable.Range(0, 4).Select(i => new Vector3(x, 6.5f + (3 - i) * 0.45f, Platform + half)));
        Show(new SweptMesh().Tube(points, 0.2f, 10).Finish("Arch"), Vector3.Zero, colors.White);
        foreach (var z in (float[])[Platform - half, Platform + half])
            Box(new(x - 0.4f, 6.5f, z - 0.4f), new(x + 0.4f, 7.1f, z + 0.4f), colors.Medium);
    }

    private static void Bumper(Vector3 place)
    {
        Turned([new(0.95f, 0), new(0.95f, 0.12f), new(0.88f, 0.18f), new(0.6f, 0.18f)], colors.Medium);
        Turned([new(0.62f, 0.18f), new(0.74f, 0.3f), new(0.78f, 0.45f), new(0.74f, 0.6f), new(0.64f, 0.7f)], colors.Accent);
        Turned([new(0.64f, 0.7f), new(0.6f, 0.82f), new(0.46f, 0.9f), new(0.3f, 0.93f)], colors.White);
        Turned([new(0.3f, 0.93f), new(0, 0.95f)], colors.Accent);

        void Turned(Vector2[] profile, Material material) => Show(MeshShapes.Lathe("Bumper", profile, 24), place, material);
    }

    private static void Post(Vector3 place)
    {
        Show(MeshShapes.Lathe("Foot", [new(0.36f, 0), new(0.36f, 0.22f), new(0.3f, 0.28f), new(0.15f, 0.28f)], 20), place, colors.Medium);
        Show(MeshShapes.Lathe("Pole", [new(0.15f, 0.28f), new(0.15f, 2.9f)], 20), place, colors.White);
        var ball = Show(MeshShapes.Sphere, place + new Vector3(0, 3.2f, 0), colors.Accent);
        ball.Transform.LocalScale = Vector3.One * 0.76f;
    }

    /// <summary>A gate with a rigidbody. It counts as a moving object, so it's drawn separately from those that stand still.</summary>
    private static void Gate(Vector3 place)
    {
        var gate = new SceneObject("Gate");
        gate.AddComponent<Engine.Physics.Rigidbody>();
        gate.Transform.Position = place;
        List<MeshRenderer> bars = [Box(new(-0.25f, 0.1f, -1.9f), new(0.25f, 1.1f, 1.9f), colors.White)];
        // The stripes stick out by 0.015 at the sides and the top, so they cover the white bar
        // instead of sharing its faces.
        for (var i = 0; i < 4; i++)
            bars.Add(Box(new(-0.265f, 0.1f, -1.55f + i * 0.9f), new(0.265f, 1.115f, -1.1f + i * 0.9f), colors.Accent));
        // The bars were laid out around the origin. Passing false keeps those numbers as local
        // ones, so the bars move to the gate's place.
        foreach (var bar in bars) bar.Transform.SetParent(gate.Transform, false);
    }
}
