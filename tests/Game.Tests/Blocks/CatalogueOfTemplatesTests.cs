/*
 * Checks the built-in templates as authors meet them: their names and order in the palette, and
 * what they draw in the editor. Most tests write a small level, build it for the editor, find a
 * block by its GUID and examine its renderers. Graphics that follow a changed block are read only
 * after the host has made a step. Helper graphics exist for the editor alone, so they must be
 * missing in play and must not be stored as blocks.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public sealed class CatalogueOfTemplatesTests : IDisposable
{
    private readonly TestLevel level = new();

    public void Dispose() => level.Dispose();

    [Fact]
    public void The_palette_has_readable_names_and_begins_with_the_plain_block()
    {
        var offered = level.WithBlocks().Catalogue().Definitions
            .Where(entry => entry.BlockSourceType == BlockSourceType.BuildIn).ToList();

        // Blocks are sorted by category and, within it, by descending priority, so "Block" needs
        // the highest priority of the first category.
        Assert.Equal("Block", offered.OrderBy(entry => entry.Category).ThenByDescending(entry => entry.Priority).First().Id);
        Assert.Equal("Speed Strip", offered.Single(entry => entry.Id == "SpeedStrip").Name);
        // Not every name can be made by splitting the id into words, so this one has to be given
        // explicitly.
        Assert.Equal("Accent Block", offered.Single(entry => entry.Id == "BlockAlt").Name);
        Assert.All(offered, entry => Assert.True(entry.Category != null && entry.Priority > 0, $"{entry.Id} is not in the catalogue."));
        Assert.Distinct(offered.Select(entry => entry.Name));
    }

    [Theory, InlineData(true), InlineData(false)]
    public void Volumes_show_their_outline_only_in_the_editor(bool forEditor)
    {
        level.WithBlocks(""" "GUID": "a", "ID": "DeathZone", "Attributes": { "transform_0_scale": "2,1,4" } """).Build(forEditor);
        var zone = level.Find("a");
        var edges = zone.GetComponentsInChildren<LineRenderer>();

        // A box has 12 edges, each drawn by a line of its own.
        Assert.Equal(forEditor ? 12 : 0, edges.Count);
        if (!forEditor) return;
        var corners = edges.SelectMany(edge => edge.Points.Select(edge.Transform.TransformPoint)).ToList();
        var box = zone.GetComponent<Collider>()!.Bounds;
        // The smallest and largest corner of the lines must be those of the collider, which shows
        // that the outline follows the scale of 2, 1, 4.
        Assert.True(box.Min == corners.Aggregate(Vector3.Min) && box.Max == corners.Aggregate(Vector3.Max));
        Assert.Empty(new LevelSerializer().Serialize(zone, ignoreRoot: false)!.Children);
    }

    [Fact]
    public void An_arrow_turns_with_its_block_and_keeps_its_length()
    {
        level.WithBlocks(""" "GUID": "a", "ID": "GravityZone" """).Build(forEditor: true);
        var zone = level.Find("a").Transform;
        // The points of the lines are local to the zone, so at this scale they must span 1/8 of a
        // unit to give an arrow one unit long.
        zone.LocalScale = Vector3.One * 8;
        zone.EulerAngles = new Vector3(0, 0, 90);
        level.Host.Step(0.1f);

        // Unturned, the arrow points down and is one unit long.
        var arrow = zone.GetComponentsInChildren<EditorGraphic>().Single(part => part.Name == "Line");
        var lines = arrow.GetComponentsInChildren<LineRenderer>();
        var start = zone.TransformPoint(lines[0].Points[0]);
        var tip = zone.TransformPoint(lines[1].Points[1]);
        // A turn by 90 degrees about z takes down (0, -1, 0) to right (1, 0, 0).
        Assert.True(Vector3.Right == tip - start);
    }

    [Fact]
    public void Every_template_is_visible_in_the_editor()
    {
        string[] holders = ["Container", "Grid"];
        foreach (var id in LevelDeserializer.Prefabs.Keys.Except(holders))
        {
            var built = level.WithBlocks($$""" "ID": "{{id}}" """).Build(forEditor: true);
            var renderers = built.GetComponentsInChildren<Renderer>();
            // Particles don't count, so a template that only emits some needs another enabled
            // renderer. The id is the message of a failure.
            Assert.True(renderers.Exists(renderer => renderer is { Enabled: true, ShowsParticles: false }), id);
        }

        Assert.Empty(level.Messages);
    }

    [Fact]
    public void A_fan_shows_its_stream_while_it_is_inspected()
    {
        level.WithBlocks(""" "GUID": "a", "ID": "Fan" """).Build(forEditor: true);
        var fan = level.Find("a");
        level.Host.Step(0.1f);
        // Kept for comparison: inspecting may add exactly one graphic to these, and ending it has
        // to remove just that one.
        var arrow = fan.GetComponentsInChildren<EditorGraphic>();

        Inspection.Shown = fan;
        fan.GetComponent<AutoBindFragment>()!.ListAttributes()["fan_0_forcefieldlength"].Value = 9f;
        level.Host.Step(0.1f);
        var stream = Assert.Single(fan.GetComponentsInChildren<EditorGraphic>().Except(arrow)).GetComponent<Renderer>()!;
        Assert.Equal(9, stream.Bounds.Max.x, 0.01f);

        // The inspected block is static state, so it is also reset here for later tests.
        Inspection.Shown = null;
        level.Host.Step(0.1f);
        Assert.Equal(arrow, fan.GetComponentsInChildren<EditorGraphic>());
    }
}
