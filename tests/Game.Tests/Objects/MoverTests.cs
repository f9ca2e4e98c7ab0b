using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Blocks;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public class MoverTests
{
    private static TestLevel Load(string attributes, out SceneObject block)
    {
        var level = new TestLevel().WithBlocks(
            $$""" "Name": "Block", "GUID": "0000000a", "ID": "Block", "Attributes": { {{attributes}} } """);
        level.Build();
        block = level.Find("0000000a");
        return level;
    }

    [Theory]
    [InlineData("\"move_0_distance\": \"0,2,0\", \"move_0_yoyo\": \"True\"", 0.5f, 1)]
    [InlineData("\"move_0_distance\": \"0,2,0\", \"move_0_yoyo\": \"True\"", 1.5f, 1)]
    [InlineData("\"move_0_distance\": \"0,2,0\", \"move_0_yoyo\": \"True\"", 2, 0)]
    [InlineData("\"move_0_distance\": \"0,2,0\"", 1.25f, 0.5f)]
    [InlineData("\"move_0_distance\": \"0,2,0\", \"move_0_loops\": \"1\"", 3, 2)]
    [InlineData("\"move_0_distance\": \"0,2,0\", \"move_0_delay\": \"1\", \"move_0_loops\": \"1\"", 1.5f, 1)]
    [InlineData("\"move_0_distance\": \"0,2,0\", \"move_0_prependinterval\": \"1\", \"move_0_loops\": \"1\"", 1.5f, 1)]
    [InlineData("\"move_0_distance\": \"0,2,0\", \"move_0_autoplay\": \"False\"", 1, 0)]
    public void A_platform_moves_as_its_level_says(string attributes, float seconds, float height)
    {
        using var level = Load(attributes, out var block);
        level.Host.Step(seconds);
        Assert.InRange(block.Transform.Position.y, height - 0.12f, height + 0.12f);
    }

    /// <summary>The block is only ever seen at one of its two places, for the expected share of the steps.</summary>
    [Theory]
    [InlineData("", 0.5f), InlineData("yoyo=True", 0.5f), InlineData("ease=InCubic", 0.5f), InlineData("duration=0.01", 0.5f)]
    [InlineData("prependinterval=0.1", 0.17f), InlineData("appendinterval=0.1", 0.83f)]
    [InlineData("prependinterval=0.1 appendinterval=0.1", 0.5f), InlineData("prependinterval=0.1 appendinterval=0.3 yoyo=True", 0.75f)]
    public void A_mover_without_duration_blinks_between_its_two_places(string settings, float partAway)
    {
        foreach (var mover in new[] { "move_0", "rotate_0" })
        {
            var all = $"distance=0,90,0 duration=0 {settings}".Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select(setting => setting.Split('=')).GroupBy(setting => setting[0])
                .Select(group => $"\"{mover}_{group.Key}\": \"{group.Last()[1]}\"");
            using var level = Load(string.Join(",", all), out var block);
            level.Host.Step(0.1f);
            var away = 0;
            for (var step = 0; step < 480; step++)
            {
                level.Host.Step();
                var x = block.Transform.Position.y + block.Transform.EulerAngles.y;
                Assert.True(MathF.Abs(x) < 0.01f || MathF.Abs(x - 90) < 0.01f, $"{mover} at {x}");
                if (x > 45) away++;
            }

            Assert.Equal(partAway, away / 480f, 0.05f);
        }
    }

    [Theory]
    [InlineData(1, false, 90), InlineData(3, false, 90), InlineData(2, true, 0), InlineData(3, true, 90)]
    public void A_mover_without_duration_ends_where_a_slow_one_would(int loops, bool yoyo, float end)
    {
        using var level = Load(
            $"""
            "move_0_distance": "0,90,0", "move_0_duration": "0", "move_0_loops": "{loops}", "move_0_yoyo": "{yoyo}"
            """, out var block);
        var passes = 0;
        block.GetComponent<Move>()!.OnStepComplete += () => passes++;
        level.Host.Step(1);
        Assert.Equal((end, loops), (block.Transform.Position.y, passes));
    }

    [Fact]
    public void Turning_and_sliding_go_together_and_tell_each_pass()
    {
        using var level = Load(
            "\"rotate_0_distance\": \"0,90,0\", \"rotate_0_loops\": \"2\", \"move_0_distance\": \"1,0,1\", \"move_0_loops\": \"1\"",
            out var block);
        var turns = 0;
        var slides = 0;
        block.GetComponent<RotateFragment>()!.Triggers.Last().OnObjectValueChanged += _ => turns++;
        block.GetComponent<MoveFragment>()!.Triggers.Last().OnObjectValueChanged += _ => slides++;

        level.Host.Step(1.5f);
        Assert.InRange(block.Transform.EulerAngles.y, 38, 52);
        level.Host.Step(1);

        Assert.Equal(90, block.Transform.EulerAngles.y, 2);
        Assert.True(new Vector3(1, 0, 1) == block.Transform.Position);
        Assert.Equal((2, 2), (turns, slides));
    }

    [Fact]
    public void A_manual_mover_follows_its_value_between_the_ends_of_its_way()
    {
        using var level = Load("\"movemanual_0_distance\": \"0,0,5\"", out var block);
        var mover = block.GetComponent<MoveManual>()!;
        mover.Value = 0.5f;
        Assert.Equal(0, block.Transform.LocalPosition.z);

        level.Host.Step();
        Assert.Equal(2.5f, block.Transform.LocalPosition.z);
        mover.Value = 2;
        Assert.Equal(5, block.Transform.LocalPosition.z);
    }

    [Fact]
    public void A_block_turns_on_from_the_angles_that_it_was_given()
    {
        using var level = Load(""" "transform_0_rotation": "120,0,0", "rotatemanual_0_distance": "90,0,0" """, out var block);
        level.Host.Step();
        block.GetComponent<RotateManual>()!.Value = 0.5f;
        Assert.True(block.Transform.LocalRotation == Quaternion.Euler(165, 0, 0));
    }

    [Fact]
    public void A_block_can_become_a_crate()
    {
        using var level = Load(
            "\"rigidbody_0_gravity\": \"0.5\", \"rigidbody_0_iskinematic\": \"False\", \"rigidbody_0_bounciness\": \"0.25\", "
            + "\"physicmaterial_0_bounciness\": \"0.75\", \"shadow_0_shadowcastingmode\": \"ShadowsOnly\"", out var block);
        Assert.Equal(0, block.Transform.Position.y);

        level.Host.Step(0.5f);

        Assert.InRange(block.Transform.Position.y, -4, -2);
        Assert.Equal(0.25f, block.GetComponent<Collider>()!.Surface.Bounce);
        Assert.Equal(ShadowCastingMode.ShadowsOnly, block.GetComponent<MeshRenderer>()!.ShadowCasting);
        Assert.Empty(level.Messages);
    }

    [Theory]
    [InlineData(0, 0.5f, 0, 0, 0.5f, 0)]
    [InlineData(2, 1.9f, 0, 1.6f, 1.6f, 0)]
    [InlineData(0, 0, -5, 0, 0.4f, -0.6f)]
    public void Balls_come_back_wholly_inside_a_checkpoint(float x, float y, float z, float insideX, float insideY, float insideZ)
    {
        using var level = new TestLevel().WithBlocks(
            """ "Name": "Gate", "GUID": "0000000a", "ID": "Checkpoint", "Attributes": { "transform_0_scale": "4,2,2" } """);
        level.Build();
        var checkpoint = level.Find("0000000a").GetComponent<Checkpoint>()!;

        var position = checkpoint.PositionInCheckpoint(new Bounds(new Vector3(x, y, z), Vector3.One * 0.8f));

        Assert.True(new Vector3(insideX, insideY, insideZ) == position, position.ToString());
    }

    [Fact]
    public void A_mover_that_is_hidden_during_its_delay_still_moves()
    {
        using var level = Load(""" "move_0_distance": "0,2,0", "move_0_delay": "1", "move_0_loops": "1" """, out var block);
        level.Host.Step(0.5f);
        block.Active = false;
        level.Host.Step(1);
        block.Active = true;
        level.Host.Step(1);
        Assert.Equal(2, block.Transform.Position.y, 3);
    }

    [Theory]
    [InlineData(90, -4)]
    [InlineData(30, -2)]
    public void A_mover_under_a_turned_parent_tells_each_pass_once(float angle, float z)
    {
        using var level = Load(""" "move_0_distance": "4,0,0", "move_0_loops": "3" """, out var block);
        block.Transform.Parent!.EulerAngles = new Vector3(0, angle, 0);
        var passes = 0;
        block.GetComponent<Move>()!.OnStepComplete += () => passes++;
        level.Host.Step(4);
        Assert.Equal(3, passes);
        Assert.Equal(z, block.Transform.Position.z, 3);
    }

    [Fact]
    public void A_lift_goes_along_with_its_group()
    {
        using var level = Load(""" "transform_0_position": "3,0,0", "move_0_distance": "0,2,0", "move_0_loops": "1" """, out var lift);
        level.Host.Step(0.5f);
        lift.Transform.Parent!.SetPositionAndRotation(new Vector3(0, 0, 8), Quaternion.Euler(0, 90, 0));
        level.Host.Step(1);
        Assert.True(new Vector3(3, 2, 0) == lift.Transform.LocalPosition, lift.Transform.LocalPosition.ToString());
    }

    /// <summary>Even when the group jumps back to begin its next pass.</summary>
    [Theory]
    [InlineData("move_0", "6,0,0"), InlineData("move_0", "0.4,0,0"), InlineData("move_0", "0,1,0")]
    [InlineData("rotate_0", "0,90,0")]
    public void A_loose_block_stays_on_the_platform_of_its_moving_group(string mover, string distance)
    {
        using var level = new TestLevel().With("block.json",
            $$"""
            { "Children": [ { "Item": { "Name": "Ferry", "ID": "Container", "Attributes": {
                "{{mover}}_distance": "{{distance}}", "{{mover}}_duration": "2", "{{mover}}_ease": "InOutQuad" } }, "Children": [
            { "Item": { "Name": "Deck", "ID": "Block", "Attributes": { "transform_0_position": "-2,0,2", "transform_0_scale": "4,1,4" } } },
            { "Item": { "Name": "Crate", "GUID": "0000000b", "ID": "Block", "Attributes": {
                "transform_0_position": "0,1,0", "rigidbody_0_mass": "1" } } } ] } ] }
            """);
        level.Build();
        level.Host.Step(5);
        var crate = level.Find("0000000b").Transform;
        var farCorner = crate.LocalPosition + crate.LocalRotation * new Vector3(1, 0, -1);
        Assert.InRange(Vector3.Distance(new Vector3(1, 1, -1), farCorner), 0, 0.3f);
    }

    /// <summary>
    /// This includes a loose block that lies on another one. A mover leaves them where they are, but if a script or another block's value
    /// moves the group, the whole group is put somewhere else.
    /// </summary>
    [Theory]
    [InlineData("\"move_0_distance\": \"6,0,0\"", 0), InlineData("\"movemanual_0_distance\": \"3,0,0\"", 3)]
    public void Loose_blocks_beside_their_group_go_along_only_when_it_is_put_elsewhere(string mover, float way)
    {
        using var level = new TestLevel().With("block.json",
            $$"""
            { "Children": [
            { "Item": { "Name": "Floor", "ID": "Block", "Attributes": { "transform_0_scale": "8,1,4" } } },
            { "Item": { "Name": "Ferry", "GUID": "0000000a", "ID": "Container", "Attributes": { {{mover}} } }, "Children": [
            { "Item": { "Name": "Crate", "GUID": "0000000b", "ID": "Block", "Attributes": {
                "transform_0_position": "2,1,-2", "rigidbody_0_mass": "1" } } },
            { "Item": { "Name": "On It", "GUID": "0000000c", "ID": "Block", "Attributes": {
                "transform_0_position": "2,2,-2", "rigidbody_0_mass": "1" } } } ] } ] }
            """);
        level.Build();
        level.Host.Step(2.5f);
        if (level.Find("0000000a").GetComponent<MoveManual>() is { } manual)
        {
            // A movement so small that the blocks don't follow it must not separate them from their group.
            manual.Value = 0.01f;
            level.Host.Step();
            manual.Value = 1;
        }

        level.Host.Step(2.5f);
        Assert.InRange(Vector3.Distance(new Vector3(2 + way, 1, -2), level.Find("0000000b").Transform.Position), 0, 0.3f);
        Assert.InRange(Vector3.Distance(new Vector3(2 + way, 2, -2), level.Find("0000000c").Transform.Position), 0, 0.3f);
    }

    [Fact]
    public void A_loose_block_beside_its_group_is_drawn_where_it_lies_when_that_starts_anew()
    {
        using var level = new TestLevel().With("block.json",
            """
            { "Children": [
            { "Item": { "Name": "Floor", "ID": "Block", "Attributes": { "transform_0_scale": "8,1,4" } } },
            { "Item": { "Name": "Ferry", "ID": "Container", "Attributes": { "move_0_distance": "6,0,0" } }, "Children": [
            { "Item": { "Name": "Crate", "GUID": "0000000b", "ID": "Block", "Attributes": {
                "transform_0_position": "2,1,-2", "rigidbody_0_mass": "1" } } } ] } ] }
            """);
        level.Build();
        level.Host.FrameLength = 1f / 144;
        for (var frame = 0; frame < 2.5f * 144; frame++)
        {
            level.Host.Step();
            Assert.InRange(Vector3.Distance(new Vector3(2, 1, -2), level.Find("0000000b").Transform.Position), 0, 0.3f);
        }
    }

    [Fact]
    public void On_a_turning_group_in_a_mirrored_one_each_start_goes_the_same_way()
    {
        using var level = Load(""" "move_0_distance": "2,0,0", "move_0_onetime": "False", "move_0_loops": "1" """, out var gate);
        var group = gate.Transform.Parent!;
        group.SetParent(new SceneObject("Mirror").Transform);
        group.Parent!.LocalScale = new Vector3(-1, 1, 1);
        level.Host.Step(1.5f);
        group.LocalEulerAngles = new Vector3(0, 90, 0);
        gate.GetComponent<Move>()!.StartTransition();
        level.Host.Step(1.5f);
        Assert.True(new Vector3(-4, 0, 0) == gate.Transform.LocalPosition, gate.Transform.LocalPosition.ToString());
    }

    [Fact]
    public void A_lift_that_was_started_while_hidden_is_shown_on_its_group()
    {
        using var level = Load(
            """ "transform_0_position": "3,0,0", "move_0_distance": "0,2,0", "move_0_autoplay": "False", "move_0_loops": "1" """,
            out var lift);
        lift.Active = false;
        lift.GetComponent<Move>()!.StartTransition();
        level.Host.Step(0.5f);
        lift.Transform.Parent!.Position = new Vector3(0, 5, 8);
        lift.Active = true;
        level.Host.Step(1);
        Assert.True(new Vector3(3, 2, 0) == lift.Transform.LocalPosition, lift.Transform.LocalPosition.ToString());
    }

    [Fact]
    public void A_turnstile_turns_with_its_group()
    {
        using var level = Load(""" "rotate_0_distance": "0,90,0", "rotate_0_loops": "1" """, out var block);
        level.Host.Step(0.5f);
        block.Transform.Parent!.EulerAngles = new Vector3(20, 30, 0);
        level.Host.Step(1);
        Assert.Equal(0, Quaternion.Angle(Quaternion.Euler(0, 90, 0), block.Transform.LocalRotation), 0.1f);
    }

    [Theory]
    [InlineData("\"move_0_distance\": \"6,0,0\", \"wobbly_0_origin\": \"0000000b\"")]
    [InlineData("\"wobbly_0_origin\": \"0000000b\", \"move_0_distance\": \"6,0,0\"")]
    public void A_tilting_plate_that_leaves_its_pivot_behind_stays_on_its_way(string attributes)
    {
        using var level = new TestLevel().WithBlocks(
            $$""" "Name": "Plate", "GUID": "0000000a", "ID": "Block", "Attributes": { {{attributes}} } """,
            """ "Name": "Pivot", "GUID": "0000000b", "Attributes": { "transform_0_position": "0,0,0" } """);
        level.Build();
        level.Find("0000000a").GetComponent<Wobbly>()!.RotateSpeed = 0;
        level.Host.Step(0.5f);
        level.Find("0000000b").Transform.EulerAngles = new Vector3(0, 0, 15);
        level.Host.Step(0.4f);
        Assert.Equal(0, level.Find("0000000a").Transform.Position.y, 3);
    }

    [Theory]
    [InlineData(10), InlineData(30), InlineData(60)]
    public void A_tilting_plate_on_a_moving_pivot_levels_out_as_fast_at_any_frame_rate(int framesPerSecond)
    {
        using var level = new TestLevel().WithBlocks(
            """ "Name": "Plate", "ID": "Block", "Attributes": { "wobbly_0_origin": "0000000b", "wobbly_0_rotatespeed": "30" } """,
            """ "Name": "Pivot", "GUID": "0000000b", "Attributes": { "move_0_distance": "0,1,0" } """);
        level.Build();
        level.Host.FrameLength = 1f / framesPerSecond;
        level.Host.Step();
        var pivot = level.Find("0000000b").Transform;
        pivot.EulerAngles = new Vector3(20, 0, 0);
        level.Host.Step(0.5f);
        Assert.Equal(5, pivot.EulerAngles.x, 0.1f);
    }

    [Theory]
    [InlineData("move_0", "MoveFragment")]
    [InlineData("rotate_0", "RotateFragment")]
    public void A_mover_that_each_of_its_passes_starts_again_does_not_drown_in_them(string mover, string fragment)
    {
        using var level = Load(
            $"""
            "{mover}_start": "0000000a#{fragment}#OnStepComplete", "{mover}_onetime": "False",
            "{mover}_distance": "0,1,0", "{mover}_duration": "0.1"
            """, out var block);
        var passes = 0;
        block.GetComponent<TranslateTween>()!.OnStepComplete += () => passes++;

        level.Host.Step(1.5f);
        var before = passes;
        level.Host.Step(0.1f);

        Assert.InRange(passes - before, 2, 100);
    }

    [Fact]
    public void Two_waves_on_one_block_are_two_waves_on_its_copy_too()
    {
        using var level = Load(""" "wavedeformer_0_amplitude": "0.25", "wavedeformer_1_amplitude": "0.5" """, out var block);
        foreach (var waved in new[] { block, Copies.Make(block) })
            Assert.Equal([0.25f, 0.5f], waved.GetComponent<Deformable>()!.Deformers.Select(wave => ((WaveDeformer)wave).amplitude));
    }
}
