/*
 * Builds small levels from JSON and checks blocks that move in patterns, fade, appear or lose
 * their colliders. A test passes its JSON to the TestLevel, calls Build to create the objects,
 * finds them by GUID, and steps the host to let time pass. Triggers are then set or fired by hand,
 * so no ball is needed. Attributes refer to a trigger of another block as "GUID#fragment#trigger".
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Blocks;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class SwitchTests : IDisposable
{
    private readonly TestLevel level = new();

    public void Dispose() => level.Dispose();

    /// <summary>The tiles move for a second, then rest for a second.</summary>
    /// <param name="states">Patterns by column and row. Where one is true, the tile is 2 units higher.</param>
    private Transform[] Grid(string states, int tiles)
    {
        // The tiles are plain blocks without GUIDs, so they can only be told apart by their order
        // among the children of the grid.
        var children = Enumerable.Repeat("""{ "Item": { "ID": "Block" } }""", tiles);
        level.With("block.json", $$"""
            { "Children": [{
              "Item": { "GUID": "a", "Attributes": { "switchgrid_0_state": "{{states}}", "switchgrid_0_distance": "0,2,0" } },
              "Children": [{{string.Join(",", children)}}] }] }
            """).Build();
        var grid = level.Find("a").Transform;
        return [.. Enumerable.Range(0, tiles).Select(grid.GetChild)];
    }

    [Theory]
    [InlineData(0.5f, 1, 1)]
    [InlineData(1.5f, 0, 2)]
    [InlineData(2.5f, 1, 1)]
    [InlineData(3.5f, 2, 0)]
    [InlineData(400.5f, 1, 1)]
    public void Tiles_move_from_one_pattern_to_the_next(float seconds, float second, float third)
    {
        // The children fill the grid row by row. The second tile is in column 1 of row 0, which is
        // true in the first pattern, so it starts at 2 and sinks to 0. The third one is in column
        // 0 of row 1 and does the opposite. Two patterns take 4 seconds, so 400.5 seconds are 100
        // rounds and 0.5 seconds, and must give the same heights as 0.5.
        var tiles = Grid("[[[false,false],[true,false]],[[false,true],[false,false]]]", 6);
        level.Host.Step(seconds);
        Assert.Equal([0, second, third, 0], tiles[..4].Select(tile => MathF.Round(tile.Position.y, 1)));
        // The pattern has 2 by 2 cells, so the last two of the six tiles have none and are
        // removed.
        Assert.DoesNotContain(tiles[4..], tile => tile.IsAlive);
    }

    [Fact]
    public void Only_a_tile_that_is_about_to_move_away_blinks()
    {
        var tops = Grid("[[[false],[true]],[[true],[false]]]", 2).Select(tile => tile.GetComponent<MeshRenderer>()!).ToList();
        // The colour is read before the first step, while no tile can have started to blink.
        var plain = tops[0].SharedMaterial!.Color;

        // Until the next move at 2 seconds, the first tile is away. Then it returns, and the second one moves away.
        level.Host.Step(1.56f);
        // The second tile has come down after 1 second and will leave at 2, so it is the one that
        // differs. The moment has to be one at which the blinking tile shows its other colour.
        Assert.Equal([true, false], tops.Select(top => top.SharedMaterial!.Color == plain));
        // This makes 2.16 seconds, so the next move has begun and the blinking must be over.
        level.Host.Step(0.6f);
        Assert.All(tops, top => Assert.Equal(plain, top.SharedMaterial!.Color));
    }

    /// <summary>
    /// A cut has left only a disc of the first tile. The second one has four parts: a disc that was cut out, two that saws will cut out
    /// later, and the rest.
    /// </summary>
    [Fact]
    public void All_parts_of_a_cut_tile_move_and_change_their_colour_together()
    {
        // Both tiles have the same place and size, so the cuts below can use positions near the
        // origin for either of them.
        const string size = "\"transform_0_position\": \"0,0,2\", \"transform_0_scale\": \"4,1,4\"";
        level.With("block.json", $$"""
            { "Children": [{
              "Item": { "GUID": "a", "Attributes": {
                "switchgrid_0_state": "[[[true,true]],[[false,false]]]", "switchgrid_0_distance": "0,-2,0" } },
              "Children": [
                { "Item": { "GUID": "b", "ID": "Block", "Attributes": { {{size}} } } },
                { "Item": { "GUID": "c", "ID": "Block", "Attributes": { {{size}} } } }] },
              { "Item": { "ID": "MeshCut", "Attributes": {
                "meshcut_0_target": "b", "meshcut_0_keepinner": "True", "meshcut_0_keepouter": "False" } } },
              { "Item": { "ID": "Saw", "Attributes": { "saw_0_target": "c" } } },
              { "Item": { "ID": "Saw", "Attributes": { "saw_0_target": "c", "transform_0_position": "1,0,0" } } },
              { "Item": { "ID": "MeshCut", "Attributes": {
                "meshcut_0_target": "c", "meshcut_0_keepinner": "True", "transform_0_position": "0,0,1" } } }] }
            """).Build();
        // The first pattern is true for both tiles and the distance points down, so they start at
        // -2. They rise to 0 within a second and are at -1 now.
        level.Host.Step(0.5f);

        // The tiles are halfway up.
        var floor = level.Find("a").Transform;
        var partsOfFirst = floor.GetChild(0).GetComponentsInChildren<MeshRenderer>();
        var partsOfSecond = floor.GetChild(1).GetComponentsInChildren<MeshRenderer>();
        Assert.Equal((1, 4), (partsOfFirst.Count, partsOfSecond.Count));
        Assert.All(partsOfFirst.Concat(partsOfSecond), part => Assert.Equal(-1, part.Transform.Position.y, 1));
        Assert.Single(ColorsOfSecondTile(floor));

        // The copy is made in the middle of a move, when the tile already consists of several
        // parts. Those of the copy must keep to one colour as well.
        var copy = Copies.Make(floor.SceneObject).Transform;
        level.Host.Step(0.1f);
        Assert.Single(ColorsOfSecondTile(copy));

        static IEnumerable<Color> ColorsOfSecondTile(Transform floor) =>
            floor.GetChild(1).GetComponentsInChildren<MeshRenderer>().Select(part => part.SharedMaterial!.Color).Distinct();
    }

    [Fact]
    public void A_fading_block_does_not_fade_the_other_blocks_of_its_tile()
    {
        level.With("block.json", """
            { "Children": [{
              "Item": { "Attributes": { "switchgrid_0_state": "[[[true]],[[false]]]" } },
              "Children": [{ "Item": { "GUID": "a" }, "Children": [
                { "Item": { "ID": "Block", "Attributes": { "fadematerial_0_min": "0" } } },
                { "Item": { "ID": "Block" } }] }] }] }
            """).Build();
        // The tile is a container of two blocks. The first has a minimum of 0 and no trigger, so
        // its alpha is 0, while the other one must stay opaque although the grid treats both as
        // one tile.
        level.Host.Step(0.1f);
        Assert.Equal([0, 1], level.Find("a").GetComponentsInChildren<MeshRenderer>().Select(part => part.SharedMaterial!.Color.a));
    }

    [Theory]
    [InlineData("[]", 0)]
    [InlineData("[[[false,false],[false,true]],[[true]],null]", 2)]
    public void Tiles_without_a_pattern_or_a_cell_stay_in_place(string states, float first)
    {
        // In the longer case, the fourth tile is raised by the first pattern but has no cell in
        // the second, which counts as false, so it comes down to 0. The first tile is raised by
        // the only cell of the second pattern.
        var tiles = Grid(states, 4);
        // The tiles rest in the second pattern from 1 to 2 seconds, so the null pattern isn't
        // reached and only has to load without harm.
        level.Host.Step(1.5f);
        Assert.Equal([first, 0, 0, 0], tiles.Select(tile => tile.Position.y));
    }

    [Theory]
    [InlineData(0.5f, 0.5f)]
    [InlineData(2, 0.8f)]
    [InlineData(-1, 0.2f)]
    public void A_fade_follows_a_trigger_and_leaves_other_blocks_alone(float value, float alpha)
    {
        level.WithBlocks(
            """ "GUID": "a", "ID": "Block", "Attributes": { "proximity_0_rangemax": "5" } """,
            """
            "GUID": "b", "ID": "Block", "Attributes": {
              "fadematerial_0_value": "a#ProximityFragment#Proximity", "fadematerial_0_min": "0.2", "fadematerial_0_max": "0.8" }
            """).Build();
        level.Host.Step();
        // The value runs from the minimum to the maximum: 0.5 gives 0.2 + 0.5 * 0.6 = 0.5. Values
        // outside 0 to 1 are clamped, so 2 gives 0.8 and -1 gives 0.2. The fade has to follow at
        // once, as no frame is stepped before the check.
        level.Find("a").GetComponent<ProximityFragment>()!.Triggers.Single().Value = value;

        Assert.All(level.Find("b").GetComponent<MeshRenderer>()!.SharedMaterials, material => Assert.Equal(alpha, material.Color.a, 3));
        // Both blocks are of the same kind, so this would fail if the fade changed a material that
        // they share.
        Assert.Equal(1, level.Find("a").GetComponent<MeshRenderer>()!.SharedMaterial!.Color.a);
    }

    [Fact]
    public void A_text_fades_with_its_container()
    {
        level.With("block.json", """
            { "Children": [
              { "Item": { "GUID": "a", "ID": "Block", "Attributes": { "proximity_0_rangemax": "5" } } },
              { "Item": { "Attributes": { "fadematerial_0_value": "a#ProximityFragment#Proximity", "fadematerial_0_min": "0.2" } },
                "Children": [{ "Item": { "GUID": "b", "ID": "Text" } }] }] }
            """).Build();
        level.Host.Step();
        var text = level.Find("b").GetComponent<WorldText>()!;
        // The trigger's value is still 0, so the text has the minimum that its container sets.
        Assert.Equal(0.2f, text.Opacity, 3);

        // The copy isn't in the container.
        Assert.Equal(1, Copies.Make(text.SceneObject).GetComponent<WorldText>()!.Opacity);
        level.Find("a").GetComponent<ProximityFragment>()!.Triggers.Single().Value = 0.5f;
        Assert.Equal(0.6f, text.Opacity, 3); // Halfway from the minimum of 0.2 to 1.
    }

    [Theory, InlineData(true), InlineData(false)]
    public void A_block_can_be_connected_to_triggers_of_a_later_block(bool forEditor)
    {
        // Block "a" comes first but refers to "b", so its links can only be resolved once both
        // blocks exist.
        level.WithBlocks(
            """
            "GUID": "a", "ID": "Block", "Attributes": {
              "movemanual_0_value": "b#ProximityFragment#Proximity", "enableontrigger_0_disable": "b#MoveFragment#OnStepComplete" }
            """,
            """ "GUID": "b", "ID": "Block", "Attributes": { "proximity_0_rangemax": "5", "move_0_distance": "0,1,0" } """).Build(forEditor);

        // A link that wasn't resolved has no trigger as its value. OfType would drop it, and the
        // list of sources would be too short.
        var inputs = level.Find("a").GetComponents<BlockFragment>().SelectMany(fragment => fragment.Attributes);
        var sources = inputs.Select(input => input.Value).OfType<ITrigger>().Select(trigger => trigger.Component?.Name);
        Assert.Equal(["proximity", "move"], sources);
        Assert.Empty(level.Messages);
    }

    [Fact]
    public void Triggers_show_and_hide_a_block_and_showing_it_starts_its_mover()
    {
        level.WithBlocks(""" "GUID": "a", "ID": "Trigger" """, """
            "GUID": "b", "ID": "Block", "Attributes": {
              "move_0_distance": "0,2,0", "move_0_delay": "1", "move_0_loops": "1", "enableontrigger_0_enabledonstart": "False",
              "enableontrigger_0_enable": "a#TriggerBlockFragment#OnEnter", "enableontrigger_0_disable": "a#TriggerBlockFragment#OnExit" }
            """).Build();
        var block = level.Find("b");
        var pad = level.Find("a").GetComponent<TriggerBlockFragment>()!;
        // The names serve as keys, so two triggers of one name would make this throw.
        var triggers = pad.Triggers.Cast<Trigger>().ToDictionary(trigger => trigger.Name!);
        level.Host.Step(0.5f);
        Assert.False(block.Active);

        triggers["OnEnter"].Fire();
        // Three seconds cover the delay of 1 second and the move. With a single loop, the block
        // then stays where it is.
        level.Host.Step(3);
        // The ray measures the height of the collider, so it also shows that the block is solid
        // again after it was hidden.
        Assert.True(Casts.Ray(new Vector3(0.5f, 5, -0.5f), Vector3.Down, out var hit));
        Assert.Equal(2, hit.Point.y, 2);

        triggers["OnExit"].Fire();
        // The block has to be hidden as soon as the trigger fires, without another frame.
        Assert.False(block.Active);
    }

    [Fact]
    public void A_copy_of_a_block_without_colliders_has_none_either()
    {
        level.With("block.json", """
            { "Children": [{
              "Item": { "GUID": "a", "Attributes": { "disablecolliders_0_placeholder": "True" } },
              "Children": [{ "Item": { "ID": "Block" } }] }] }
            """).Build();
        // The copy is made before the first step, so it must end up without colliders even if the
        // source hasn't been through a frame yet.
        var copy = Copies.Make(level.Find("a"));
        level.Host.Step(0.1f);

        Assert.Empty(copy.GetComponentsInChildren<Collider>());
    }

    [Fact]
    public void A_block_can_lose_its_solid_colliders_but_keeps_its_trigger_volumes()
    {
        level.With("block.json", """
            { "Children": [{
              "Item": { "GUID": "a", "ID": "Block", "Attributes": { "disablecolliders_0_placeholder": "True" } },
              "Children": [{ "Item": { "ID": "Disc" } }, { "Item": { "ID": "Trigger" } }] }] }
            """).Build();
        level.Host.Step(0.1f);

        // Of the colliders of the block, the disc and the trigger, just one may be left. The
        // attribute therefore also acts on children, but spares volumes that only detect.
        Assert.True(Assert.Single(level.Find("a").GetComponentsInChildren<Collider>()).IsTrigger);

        // The value has no meaning, but the attribute has to be stored.
        var saved = new LevelSerializer().Serialize(level.Find("a"), ignoreRoot: false)!.Item!;
        // The level was loaded with "True" but "False" is saved, so only the presence of the key
        // may be relied on.
        Assert.Equal("False", saved.Attributes["disablecolliders_0_placeholder"]);
    }
}
