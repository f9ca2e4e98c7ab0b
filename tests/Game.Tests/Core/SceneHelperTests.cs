/*
 * Checks helpers and components for following, activating, fading, resizing, cursors, sounds and
 * line drawings. Most tests create objects, change one of them, let `host.Step` advance a frame
 * and read what the component made of it. Others, such as those for blend modes, rectangles and
 * the cursor, take effect at once and need no step. Clock and Cursor are static, so tests set and
 * read them directly instead of through an object.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public sealed class SceneHelperTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    [Fact]
    public void An_object_follows_its_target_until_that_is_destroyed()
    {
        var target = new SceneObject { Transform = { LocalEulerAngles = new Vector3(10, 20, 30) } };
        var sync = new SceneObject().AddComponent<SyncTransform>();
        sync.syncPosition = true;
        sync.syncLocalRotation = true;
        // With x and z switched off, only the 20 degrees about y are taken from the target.
        sync.syncLocalRotationX = false;
        sync.syncLocalRotationZ = false;
        sync.Target = target.Transform;
        sync.PositionOffset = Vector3.Up;
        // There is no step before this check: setting up the component already moves the object.
        Assert.True(sync.Transform.Position == Vector3.Up);
        Assert.True((sync.Transform.LocalEulerAngles - new Vector3(0, 20, 0)).Length < 1e-3f);

        target.Transform.Position = Vector3.Right;
        host.Step();
        Assert.True(sync.Transform.Position == Vector3.Right + Vector3.Up);

        // In a pause there are no physics steps.
        sync.Mode = SyncTransform.SyncMode.EveryPhysicsStep;
        target.Transform.Position = Vector3.Zero;
        Clock.Scale = 0;
        host.Step();
        // The target is back at 0, but the object stays at 1 because it now waits for a physics
        // step.
        Assert.Equal(1, sync.Transform.Position.x);

        EngineObject.DestroyNow(target);
        Clock.Scale = 1;
        host.Step();
        // Time runs again, but with its target gone the object keeps its last position instead of
        // jumping to 0 or failing.
        Assert.Equal(1, sync.Transform.Position.x);
    }

    [Fact]
    public void An_object_is_activated_and_deactivated_with_another()
    {
        // At the second step both objects are inactive, so the syncing has to work without either
        // of them being active.
        var (from, to) = (new SceneObject { Active = false }, new SceneObject());
        SyncActive.Create(from, to);
        host.Step();
        Assert.False(to.Active);
        from.Active = true;
        host.Step();
        Assert.True(to.Active);
    }

    [Fact]
    public void A_tracked_angle_does_not_jump_at_0()
    {
        var track = new SceneObject().AddComponent<TrackRotationZ>();
        track.z = 350;
        host.Step();
        Assert.Equal(350, track.z);

        // After a full turn it starts again at 5. From 5 to 355 it becomes negative.
        foreach (var (angle, expected) in new[] { (5f, 5f), (355, -5), (200, -160), (100, -260), (5, -355) })
        {
            // Each change is taken the short way round: from 355 to 200 is -155, so z goes from -5
            // to -160. From 100 to 5 is -95, which gives -260 - 95 = -355.
            track.Transform.SetLocalRotationZ(angle);
            host.Step();
            Assert.Equal(expected, track.z, 2);
        }
    }

    [Fact]
    public void Each_blend_mode_replaces_all_settings()
    {
        // The factors for the surface and for what is behind it (5: alpha, 10: 1 - alpha), whether depth is written, the render queue
        // and the keyword.
        var material = new Material();
        // The same material passes through all modes in turn, so a setting or keyword left over
        // from the mode before would show in the next comparison. Opaque comes last and has to
        // remove the keyword, hence the blank at the end of its text.
        foreach (var (mode, expected) in new[]
        {
            (MaterialExtensions.Mode.Cutout, "1 0 1 2450 _ALPHATEST_ON"),
            (MaterialExtensions.Mode.Transparent, "1 10 0 3000 _ALPHAPREMULTIPLY_ON"),
            (MaterialExtensions.Mode.Fade, "5 10 1 3000 _ALPHABLEND_ON"),
            ((MaterialExtensions.Mode)4, "5 10 1 3000 _ALPHABLEND_ON"), // An unknown mode changes nothing.
            (MaterialExtensions.Mode.Opaque, "1 0 1 -1 "),
        })
        {
            material.SetupMaterialWithBlendMode(mode);
            var values = string.Join(" ", new[] { "_SrcBlend", "_DstBlend", "_ZWrite" }.Select(key => material.GetFloat(key)));
            Assert.Equal(expected, $"{values} {material.RenderQueue} {string.Join(",", material.Keywords)}");
        }
    }

    [Fact]
    public void Materials_fade_like_the_first_one_but_keep_their_colours()
    {
        var red = new Material { Color = new Color(1, 0, 0, 0.8f) };
        var blue = new Material { Color = new Color(0, 0, 1) };
        // Fades to an alpha of 0 within 1 second. The null entry has to be skipped.
        new[] { red, null!, blue }.DOFade(0, 1);
        host.Step(0.5f);
        // Blue began with an alpha of 1. A value below 0.8 that equals red's shows that it follows
        // the first material.
        Assert.InRange(blue.Color.a, 0.01f, 0.79f);
        Assert.Equal(blue.Color.a, red.Color.a);
        // 0.5 + 0.6 seconds exceed the duration, so the alpha must be exactly 0 by now.
        host.Step(0.6f);
        Assert.Equal(new Color(1, 0, 0, 0), red.Color);
    }

    [Fact]
    public void Resized_rectangles_keep_their_pivot()
    {
        var rect = (RectTransform)SceneObject.WithRect("Panel").Transform;
        rect.SetPivotAndAnchors(new Vector2(0, 1));
        rect.AnchoredPosition = new Vector2(7, 8);
        rect.SetWidth(120);
        rect.SetHeight(30);
        Assert.Equal(new Vector2(120, 30), rect.GetSize());
        Assert.Equal(new Vector2(7, 8), rect.AnchoredPosition);
        // The pivot is the top left corner, so the rectangle extends from there to 120 on the
        // right and 30 downwards.
        Assert.Equal(new Rect(0, -30, 120, 30), rect.Rect);
    }

    [Fact]
    public void The_highest_priority_decides_whether_the_cursor_is_visible()
    {
        var manager = new SceneObject().AddComponent<CursorManager>();
        var race = new SceneObject("Race");
        var menu = new SceneObject("Menu");
        var other = new SceneObject("Other");
        manager.Add(race, 1, false);
        Assert.Equal((false, true), (Cursor.Visible, Cursor.Locked));
        // This entry disappears with its object, while one made by Add stays until Remove is
        // called.
        manager.AddAutoremove(menu, 2, true);
        manager.Add(other, 2, false); // The first of equal priorities wins.
        Assert.Equal((true, false), (Cursor.Visible, Cursor.Locked));
        Assert.Equal("ShowCursor: True, Registered: Race 1 False|Menu 2 True|Other 2 False", manager.ToString());

        EngineObject.DestroyNow(menu);
        // Without the menu, Other is the highest with priority 2, and it hides the cursor.
        Assert.False(Cursor.Visible);
        manager.Remove(other);
        // Adding Race again replaces its entry. If the old one with priority 1 remained, it would
        // win over 0 and keep the cursor hidden.
        manager.Add(race, 0, true);
        Assert.True(Cursor.Visible);
    }

    [Fact]
    public async Task Sound_files_are_loaded_and_invalid_ones_reported()
    {
        var folder = Directory.CreateTempSubdirectory();
        // The blank, % and # have a special meaning in an address, so loading works only if the
        // path is escaped.
        var sound = Path.Combine(folder.FullName, "50% #1.wav");
        var text = Path.Combine(folder.FullName, "text.wav");
        const int samples = 100, sampleBytes = 2, samplesPerSecond = 8000;
        // The block closes the file before it is loaded, as the header and samples might otherwise
        // not be written out yet.
        using (var file = new BinaryWriter(File.Create(sound)))
        {
            file.Write("RIFF"u8);
            // The bytes that follow this number: 4 for `WAVE`, 24 for the format, 8 for the header
            // of the data, and the samples. Here that is 36 + 200.
            file.Write(36 + samples * sampleBytes);
            file.Write("WAVEfmt "u8);
            file.Write(16); // bytes of the format
            file.Write((short)1); // not compressed
            file.Write((short)1); // one channel
            file.Write(samplesPerSecond);
            // Bytes per second, then the bytes and the bits of one sample. They must agree with
            // the rate and the channel count above.
            file.Write(samplesPerSecond * sampleBytes);
            file.Write((short)sampleBytes);
            file.Write((short)(sampleBytes * 8));
            file.Write("data"u8);
            file.Write(samples * sampleBytes);
            file.Write(new byte[samples * sampleBytes]);
        }

        File.WriteAllText(text, "no sound");
        Component anyComponent = new SceneObject().AddComponent<SyncActive>();
        // The tasks aren't awaited yet, because they need the host's steps to complete.
        var read = anyComponent.LoadClipAtPath(sound);
        var missing = anyComponent.LoadClipAtPath(sound + "x");
        var wrong = anyComponent.LoadClipAtPath(text);
        host.StepUntil(() => read.IsCompleted && missing.IsCompleted && wrong.IsCompleted, 1);
        // 100 samples at 8000 per second last 0.0125 seconds.
        Assert.Equal((float)samples / samplesPerSecond, (await read)!.Length, 4);
        // A missing file gives null, whereas a file that isn't a sound throws.
        Assert.Null(await missing);
        Assert.StartsWith("Could not load audio clip. Missing or unsupported.\nfile://",
            (await Assert.ThrowsAsync<ArgumentException>(() => wrong)).Message);
        folder.Delete(true);
    }

    [Fact]
    public void Boxes_cylinders_and_curves_are_drawn_with_lines()
    {
        // Gives each template a material of its own, so that a colour set on one can't show up on
        // the other.
        MeshRenderer Template()
        {
            var renderer = new SceneObject().AddComponent<MeshRenderer>();
            renderer.SharedMaterial = new Material();
            return renderer;
        }

        var wires = new WireMeshRenderer();
        var line = Template();
        var sphere = Template();
        var box = wires.CreateBounds(Vector3.One, new Vector3(1, 2, 3), Color.Magenta, 0.1f, line);
        // An edge starts at its position and ends at x = 1 of its own space, so its scale sets its
        // length.
        var ends = box.Transform.Children().SelectMany(edge => new[] { edge.Position, edge.TransformPoint(Vector3.Right) }).ToList();
        // Neighbouring faces share an edge, so the 12 edges of the box are drawn twice.
        Assert.Equal(6 * 4 * 2, ends.Count); // Each of the 6 faces has 4 lines with 2 ends.
        // The second argument is half the size: each end lies 1, 2 and 3 from the centre.
        Assert.All(ends, end => Assert.True((end - Vector3.One).Abs() == new Vector3(1, 2, 3)));
        Assert.Equal(Color.White, line.SharedMaterial!.Color); // The template hasn't changed.

        // Each segment of the side has 4 corners, 2 triangles and 4 lines.
        const int segments = 32;
        var cylinder = wires.CreateCylinderFilled(2, 1, Color.White, 0.1f, line, segments);
        var mesh = cylinder.GetComponent<MeshFilter>()!.SharedMesh!;
        Assert.Equal(
            (segments * 4, segments * 2 * 3, segments * 4), (mesh.Vertices.Length, mesh.Triangles.Length, cylinder.Transform.ChildCount));

        // The curve lies on the ground, so y becomes z. After its lines come 2 points, twice as thick.
        var curve = new BezierCurve([new(Vector3.Zero), new(new Vector3(1, 2, 0))]);
        var drawn = wires.DrawCurve2(curve, Color.White, Color.Black, 0.1f, line, sphere, segments, false).Transform;
        Assert.Equal(segments + 2, drawn.ChildCount);
        // Child 31 is the last segment. Its far end must be the end of the curve, (1, 2, 0), laid
        // down on the ground.
        Assert.True(drawn.GetChild(segments - 1).TransformPoint(Vector3.Right) == new Vector3(1, 0, 2));
        Assert.Equal(0.2f, drawn.GetChild(segments + 1).LocalScale.x);
    }
}
