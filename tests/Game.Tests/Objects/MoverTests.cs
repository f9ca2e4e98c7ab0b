/*
 * Checks blocks that move or rotate by their level's settings, and also rigidbodies, checkpoints,
 * wobbling plates and waves. Many tests call Load, which turns a short list of settings into a
 * level with one block. They then advance time with level.Host.Step, by a number of seconds or by
 * a single frame, and compare positions, angles or the number of finished passes. Movers start
 * with the first step, so what a test changes before that is in place when they start. A pass
 * takes a second and repeats without end unless the settings say otherwise.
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

public class MoverTests
{
    /// <param name="attributes">Each as "NAME=VALUE".</param>
    private static string Json(string attributes) =>
        string.Join(", ", attributes.Split(' ').Select(pair => $"\"{pair.Replace("=", "\": \"")}\""));

    /// <summary>
    /// Json turns "move_0_distance=0,2,0 move_0_yoyo=True" into two quoted pairs. It splits at
    /// spaces and replaces "=", so names and values can contain neither, and at least one pair is
    /// needed. The caller disposes the level.
    /// </summary>
    private static TestLevel Load(string attributes, out SceneObject block)
    {
        var level = new TestLevel().WithBlocks(
            $$""" "Name": "Block", "GUID": "0000000a", "ID": "Block", "Attributes": { {{Json(attributes)}} } """);
        level.Build();
        block = level.Find("0000000a");
        return level;
    }

    /// <summary>
    /// The distance of 2 takes a second. With yoyo, the block is at 1 on its way back after 1.5
    /// seconds and at 0 after 2. Without it, the block jumps back after a second, so 1.25 seconds
    /// give 0.25 * 2 = 0.5. A delay or an interval of 1 shifts the move by a second, so 1.5 seconds
    /// give 1.
    /// </summary>
    [Theory]
    [InlineData("move_0_distance=0,2,0 move_0_yoyo=True", 0.5f, 1)]
    [InlineData("move_0_distance=0,2,0 move_0_yoyo=True", 1.5f, 1)]
    [InlineData("move_0_distance=0,2,0 move_0_yoyo=True", 2, 0)]
    [InlineData("move_0_distance=0,2,0", 1.25f, 0.5f)]
    [InlineData("move_0_distance=0,2,0 move_0_loops=1", 3, 2)]
    [InlineData("move_0_distance=0,2,0 move_0_delay=1 move_0_loops=1", 1.5f, 1)]
    [InlineData("move_0_distance=0,2,0 move_0_prependinterval=1 move_0_loops=1", 1.5f, 1)]
    [InlineData("move_0_distance=0,2,0 move_0_autoplay=False", 1, 0)]
    public void A_platform_moves_as_its_level_says(string attributes, float seconds, float height)
    {
        using var level = Load(attributes, out var block);
        level.Host.Step(seconds);
        // At 2 units a second, 0.12 units are 0.06 seconds, or three physics steps. Moments at
        // which the block turns or jumps need that room.
        Assert.InRange(block.Transform.Position.y, height - 0.12f, height + 0.12f);
    }

    /// <summary>
    /// It stays at each end for a physics step of 0.02 seconds, or for the interval there. The last parameter is the part of the time that
    /// it's away.
    /// </summary>
    [Theory]
    [InlineData("", 0.5f), InlineData("yoyo=True", 0.5f), InlineData("ease=InCubic", 0.5f), InlineData("duration=0.01", 0.5f)]
    [InlineData("prependinterval=0.1", 0.02f / 0.12f), InlineData("appendinterval=0.1", 0.1f / 0.12f)]
    [InlineData("prependinterval=0.1 appendinterval=0.1", 0.5f)]
    [InlineData("prependinterval=0.1 appendinterval=0.3 yoyo=True", 0.3f / 0.4f)]
    public void A_mover_without_duration_jumps_between_its_two_positions(string settings, float partAway)
    {
        // One stay can be shorter than two frames, so the share of time is only meaningful over
        // many passes.
        const int steps = 480;
        // Both movers get the same settings, each with its own prefix. For "duration=0.01", the
        // default of 0 is dropped, so the pass is shorter than a physics step but not zero.
        foreach (var mover in new[] { "move_0", "rotate_0" })
        {
            // The last value of a setting counts.
            var attributes = $"distance=0,90,0 duration=0 {settings}".Split(' ', StringSplitOptions.RemoveEmptyEntries)
                .Select(setting => setting.Split('=')).GroupBy(setting => setting[0])
                .Select(group => $"{mover}_{group.Key}={group.Last()[1]}");
            using var level = Load(string.Join(' ', attributes), out var block);
            // Lets the mover start before counting begins.
            level.Host.Step(0.1f);
            var stepsAway = 0;
            for (var step = 0; step < steps; step++)
            {
                level.Host.Step();
                // Moving changes only the height and rotating only the angle, both between 0 and
                // 90. The other one stays 0, so the sum serves both movers.
                var heightOrAngle = block.Transform.Position.y + block.Transform.EulerAngles.y;
                var isAtEitherEnd = MathF.Abs(heightOrAngle) < 0.01f || MathF.Abs(heightOrAngle - 90) < 0.01f;
                // Checked in each frame, because a position in between might be visible for only
                // one.
                Assert.True(isAtEitherEnd, $"{mover} at {heightOrAngle}");
                if (heightOrAngle > 45) stepsAway++;
            }

            // The tolerance of 0.05 is 24 of the 480 steps.
            Assert.Equal(partAway, stepsAway / (float)steps, 0.05f);
        }
    }

    /// <summary>
    /// Without yoyo, each pass ends at 90. With it, the passes alternate, so two end at 0 and three
    /// at 90.
    /// </summary>
    [Theory]
    [InlineData(1, false, 90), InlineData(3, false, 90), InlineData(2, true, 0), InlineData(3, true, 90)]
    public void A_mover_without_duration_ends_where_a_slow_one_would(int loops, bool yoyo, float end)
    {
        using var level = Load($"move_0_distance=0,90,0 move_0_duration=0 move_0_loops={loops} move_0_yoyo={yoyo}", out var block);
        var passes = 0;
        // Subscribed before the first step, so that the first pass is counted as well.
        block.GetComponent<Move>()!.OnStepComplete += () => passes++;
        level.Host.Step(1);
        // Passes without duration must still be reported one by one, not as a single jump to the
        // end.
        Assert.Equal((end, loops), (block.Transform.Position.y, passes));
    }

    [Fact]
    public void A_block_can_move_and_rotate_at_once_and_reports_each_pass()
    {
        using var level = Load(
            "rotate_0_distance=0,90,0 rotate_0_loops=2 move_0_distance=1,0,1 move_0_loops=1",
            out var block);
        var turnReports = 0;
        var moveReports = 0;
        OnStepComplete(block.GetComponent<RotateFragment>()!).OnObjectValueChanged += _ => turnReports++;
        OnStepComplete(block.GetComponent<MoveFragment>()!).OnObjectValueChanged += _ => moveReports++;

        // The first pass takes one second and the second starts again from 0, so the angle is 0.5
        // * 90 = 45 degrees, give or take 7.
        level.Host.Step(1.5f);
        Assert.InRange(block.Transform.EulerAngles.y, 38, 52); // Halfway through the second pass. Each takes a second.
        // After 2.5 seconds both passes are over, and the block keeps the angle at the end of the
        // last one.
        level.Host.Step(1);

        Assert.Equal(90, block.Transform.EulerAngles.y, 2);
        Assert.True(new Vector3(1, 0, 1) == block.Transform.Position);

        // Two rotations, but one move along two axes, which both report it.
        Assert.Equal((2, 2), (turnReports, moveReports));

        // Single also fails if a mover offers two triggers with this name, which would make the
        // counts ambiguous.
        static ITrigger OnStepComplete(TranslateFragment mover) => mover.Triggers.Single(trigger => trigger.Name == "OnStepComplete");
    }

    [Fact]
    public void A_manual_mover_follows_its_value_from_0_to_1()
    {
        using var level = Load("movemanual_0_distance=0,0,5", out var block);
        var mover = block.GetComponent<MoveManual>()!;
        // Set before the mover has started. The value must be kept and applied with the first
        // step.
        mover.Value = 0.5f;
        Assert.Equal(0, block.Transform.LocalPosition.z); // Movers start with the first step.

        level.Host.Step();
        // Half of the distance: 0.5 * 5 = 2.5.
        Assert.Equal(2.5f, block.Transform.LocalPosition.z);
        // Values above 1 count as 1, so the block stops at 5 instead of 10. Once the mover has
        // started, a value applies without another step.
        mover.Value = 2;
        Assert.Equal(5, block.Transform.LocalPosition.z);
    }

    [Fact]
    public void A_manual_rotation_starts_from_the_angles_of_the_block()
    {
        using var level = Load("transform_0_rotation=120,0,0 rotatemanual_0_distance=90,0,0", out var block);
        level.Host.Step();
        block.GetComponent<RotateManual>()!.Value = 0.5f;
        // 120 + 0.5 * 90 = 165. Rotations are compared because an angle of more than 90 degrees
        // about x can be read back as a different set of Euler angles.
        Assert.True(block.Transform.LocalRotation == Quaternion.Euler(165, 0, 0));
    }

    [Fact]
    public void A_block_can_have_a_rigidbody_and_another_shadow_mode()
    {
        // The two bounciness values differ, so that the test can tell which one the collider uses.
        using var level = Load(
            "rigidbody_0_gravity=0.5 rigidbody_0_iskinematic=False rigidbody_0_bounciness=0.25 "
            + "physicmaterial_0_bounciness=0.75 shadow_0_shadowcastingmode=ShadowsOnly", out var block);
        // The fall below is measured from this height.
        Assert.Equal(0, block.Transform.Position.y);

        level.Host.Step(0.5f);

        Assert.InRange(block.Transform.Position.y, -4, -2); // Half of the usual gravity of 50: 25 / 2 * 0.5 * 0.5 = 3.1.
        Assert.Equal(0.25f, block.GetComponent<Collider>()!.Surface.Bounce); // The rigidbody's bounciness takes precedence.
        Assert.Equal(ShadowCastingMode.ShadowsOnly, block.GetComponent<MeshRenderer>()!.ShadowCasting);
        Assert.Empty(level.Messages);
    }

    /// <summary>The checkpoint reaches from (-2, 0, -1) to (2, 2, 1), and the balls have a radius of 0.4.</summary>
    [Theory]
    [InlineData(0, 0.5f, 0, 0, 0.5f, 0)]
    [InlineData(2, 1.9f, 0, 1.6f, 1.6f, 0)]
    [InlineData(0, 0, -5, 0, 0.4f, -0.6f)]
    public void Balls_return_entirely_inside_their_checkpoint(float x, float y, float z, float insideX, float insideY, float insideZ)
    {
        using var level = new TestLevel().WithBlocks(
            """ "Name": "Gate", "GUID": "0000000a", "ID": "Checkpoint", "Attributes": { "transform_0_scale": "4,2,2" } """);
        level.Build();
        var checkpoint = level.Find("0000000a").GetComponent<Checkpoint>()!;

        // The box has sides of 0.8, twice the radius. To fit, its centre must lie from -1.6 to 1.6
        // in x, 0.4 to 1.6 in y and -0.6 to 0.6 in z. So (2, 1.9, 0) becomes (1.6, 1.6, 0), while
        // a centre within these ranges stays as it is.
        var position = checkpoint.PositionInCheckpoint(new Bounds(new Vector3(x, y, z), Vector3.One * 0.8f));

        Assert.True(new Vector3(insideX, insideY, insideZ) == position, position.ToString());
    }

    [Fact]
    public void A_mover_that_is_hidden_during_its_delay_still_moves()
    {
        using var level = Load("move_0_distance=0,2,0 move_0_delay=1 move_0_loops=1", out var block);
        level.Host.Step(0.5f);
        block.Active = false;
        // The delay would end while the block is hidden.
        level.Host.Step(1);
        block.Active = true;
        level.Host.Step(1);
        // If the delay had paused, half a second of it would remain after the block is shown, and
        // the block would only get to about 1.
        Assert.Equal(2, block.Transform.Position.y, 3);
    }

    [Theory]
    [InlineData(90, -4)]
    [InlineData(30, -2)]
    public void A_mover_under_a_turned_parent_reports_each_pass_once(float angle, float z)
    {
        using var level = Load("move_0_distance=4,0,0 move_0_loops=3", out var block);
        // In the world, the move along x now has a part along z: -4 * sin(90) = -4 and -4 *
        // sin(30) = -2. The mover must still report it as one move.
        block.Transform.Parent!.EulerAngles = new Vector3(0, angle, 0);
        var passes = 0;
        block.GetComponent<Move>()!.OnStepComplete += () => passes++;
        // Longer than the three passes of a second each, so a surplus report would be counted too.
        level.Host.Step(4);
        Assert.Equal(3, passes);
        Assert.Equal(z, block.Transform.Position.z, 3);
    }

    [Fact]
    public void A_lift_moves_along_with_its_group()
    {
        using var level = Load("transform_0_position=3,0,0 move_0_distance=0,2,0 move_0_loops=1", out var lift);
        level.Host.Step(0.5f);
        // Moves and turns the group in the middle of the pass. A mover that kept to its path in
        // the world would pull the lift back to the old place.
        lift.Transform.Parent!.SetPositionAndRotation(new Vector3(0, 0, 8), Quaternion.Euler(0, 90, 0));
        level.Host.Step(1);
        // In the group, the path is unchanged: from (3, 0, 0) up by 2.
        Assert.True(new Vector3(3, 2, 0) == lift.Transform.LocalPosition, lift.Transform.LocalPosition.ToString());
    }

    /// <summary>Also when the group jumps back to begin its next pass.</summary>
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
        // With passes of 2 seconds, the group jumps back twice and is then halfway through its
        // third pass.
        level.Host.Step(5);
        var crate = level.Find("0000000b").Transform;

        // Compares a corner, so that the crate's rotation counts too.
        var corner = crate.LocalPosition + crate.LocalRotation * new Vector3(1, 0, -1);
        // The crate starts at (0, 1, 0) without rotation, so its corner starts at (1, 1, -1). Both
        // are relative to the group, which is why its own movement doesn't matter.
        Assert.InRange(Vector3.Distance(new Vector3(1, 1, -1), corner), 0, 0.3f);
    }

    /// <summary>
    /// Two crates, one on the other, lie on a floor outside their group. A mover leaves them there, but when another block's value sets the
    /// group's position, they move along.
    /// </summary>
    [Theory]
    [InlineData("move_0_distance=6,0,0", 0), InlineData("movemanual_0_distance=3,0,0", 3)]
    public void Loose_blocks_follow_their_group_only_when_its_position_is_set(string mover, float expectedShift)
    {
        using var level = new TestLevel().With("block.json",
            $$"""
            { "Children": [
            { "Item": { "Name": "Floor", "ID": "Block", "Attributes": { "transform_0_scale": "8,1,4" } } },
            { "Item": { "Name": "Ferry", "GUID": "0000000a", "ID": "Container", "Attributes": { {{Json(mover)}} } }, "Children": [
            { "Item": { "Name": "Crate", "GUID": "0000000b", "ID": "Block", "Attributes": {
                "transform_0_position": "2,1,-2", "rigidbody_0_mass": "1" } } },
            { "Item": { "Name": "On It", "GUID": "0000000c", "ID": "Block", "Attributes": {
                "transform_0_position": "2,2,-2", "rigidbody_0_mass": "1" } } } ] } ] }
            """);
        level.Build();
        // Gives the crates time to settle. The group with "move_0" also jumps back twice.
        level.Host.Step(2.5f);
        // Only the case with "movemanual_0" has this component. The other group just keeps moving.
        if (level.Find("0000000a").GetComponent<MoveManual>() is { } manual)
        {
            // A movement so small that the blocks don't follow it must not separate them from their group.
            manual.Value = 0.01f;
            // The step makes the small movement of 0.01 * 3 = 0.03 units take effect by itself,
            // before the large one.
            level.Host.Step();
            manual.Value = 1;
        }

        // Time for the crates to follow, or to drift away if they wrongly would.
        level.Host.Step(2.5f);
        Assert.InRange(Vector3.Distance(new Vector3(2 + expectedShift, 1, -2), level.Find("0000000b").Transform.Position), 0, 0.3f);
        Assert.InRange(Vector3.Distance(new Vector3(2 + expectedShift, 2, -2), level.Find("0000000c").Transform.Position), 0, 0.3f);
    }

    /// <summary>The crate lies on a floor outside its group, so it should stay where it is.</summary>
    [Fact]
    public void A_loose_block_does_not_flicker_when_its_group_jumps_back()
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
        const int framesPerSecond = 144; // Most frames lie between two physics steps.
        // A physics step of 0.02 seconds spans 0.02 * 144 = 2.88 frames.
        level.Host.FrameLength = 1f / framesPerSecond;
        for (var frame = 0; frame < 2.5f * framesPerSecond; frame++)
        {
            level.Host.Step();
            // Checked after each frame, because a flicker would be gone by the end. In 2.5
            // seconds, the group jumps back twice.
            Assert.InRange(Vector3.Distance(new Vector3(2, 1, -2), level.Find("0000000b").Transform.Position), 0, 0.3f);
        }
    }

    [Fact]
    public void A_mover_in_a_mirrored_group_keeps_its_direction_when_the_group_turns()
    {
        // With "onetime=False", the mover can be started a second time below.
        using var level = Load("move_0_distance=2,0,0 move_0_onetime=False move_0_loops=1", out var gate);
        var group = gate.Transform.Parent!;
        // The mirror has to be in place before the first step, when the mover starts.
        group.SetParent(new SceneObject("Mirror").Transform);
        group.Parent!.LocalScale = new Vector3(-1, 1, 1);
        // Longer than the move, so the first one is finished before the group turns and the second
        // starts from its end.
        level.Host.Step(1.5f);
        group.LocalEulerAngles = new Vector3(0, 90, 0);
        gate.GetComponent<Move>()!.StartTransition();
        level.Host.Step(1.5f);

        // Seen from the group, the mirror reverses both moves.
        Assert.True(new Vector3(-2 - 2, 0, 0) == gate.Transform.LocalPosition, gate.Transform.LocalPosition.ToString());
    }

    [Fact]
    public void A_lift_started_while_hidden_moves_along_with_its_group()
    {
        using var level = Load(
            "transform_0_position=3,0,0 move_0_distance=0,2,0 move_0_autoplay=False move_0_loops=1",
            out var lift);
        // Hidden before it is started, so the move begins on an inactive block.
        lift.Active = false;
        lift.GetComponent<Move>()!.StartTransition();
        level.Host.Step(0.5f);
        // The group moves after the start but before the lift is shown. The lift must continue
        // from its place in the group, not from where it was in the world.
        lift.Transform.Parent!.Position = new Vector3(0, 5, 8);
        lift.Active = true;
        level.Host.Step(1);
        Assert.True(new Vector3(3, 2, 0) == lift.Transform.LocalPosition, lift.Transform.LocalPosition.ToString());
    }

    [Fact]
    public void A_turnstile_rotates_along_with_its_group()
    {
        using var level = Load("rotate_0_distance=0,90,0 rotate_0_loops=1", out var block);
        level.Host.Step(0.5f);
        // Turns the group about two axes halfway through the pass, so adding angles in the world
        // would give a wrong result.
        block.Transform.Parent!.EulerAngles = new Vector3(20, 30, 0);
        level.Host.Step(1);
        // Measures the angle between the two rotations, since equal rotations can have different
        // Euler angles.
        Assert.Equal(0, Quaternion.Angle(Quaternion.Euler(0, 90, 0), block.Transform.LocalRotation), 0.1f);
    }

    /// <summary>In both orders, because the components are added in the order of the attributes.</summary>
    [Theory]
    [InlineData("move_0_distance=6,0,0 wobbly_0_origin=0000000b")]
    [InlineData("wobbly_0_origin=0000000b move_0_distance=6,0,0")]
    public void The_path_of_a_moving_plate_does_not_tilt_with_its_pivot(string attributes)
    {
        using var level = new TestLevel().WithBlocks(
            $$""" "Name": "Plate", "GUID": "0000000a", "ID": "Block", "Attributes": { {{Json(attributes)}} } """,
            """ "Name": "Pivot", "GUID": "0000000b", "Attributes": { "transform_0_position": "0,0,0" } """);
        level.Build();

        // Keeps the pivot from levelling out.
        level.Find("0000000a").GetComponent<Wobbly>()!.RotateSpeed = 0;
        level.Host.Step(0.5f);
        // By now the plate is about 3 units from the pivot, so a tilted path would lift it
        // clearly.
        level.Find("0000000b").Transform.EulerAngles = new Vector3(0, 0, 15);
        // Stops after 0.9 seconds, before the plate jumps back. It is then about 5.4 units out,
        // where a path tilted by 15 degrees would be 5.4 * sin(15) = 1.4 high.
        level.Host.Step(0.4f);
        Assert.Equal(0, level.Find("0000000a").Transform.Position.y, 3);
    }

    [Theory]
    [InlineData(10), InlineData(30), InlineData(60)]
    public void A_plate_on_a_moving_pivot_levels_out_equally_at_any_frame_rate(int framesPerSecond)
    {
        using var level = new TestLevel().WithBlocks(
            """ "Name": "Plate", "ID": "Block", "Attributes": { "wobbly_0_origin": "0000000b", "wobbly_0_rotatespeed": "30" } """,
            """ "Name": "Pivot", "GUID": "0000000b", "Attributes": { "move_0_distance": "0,1,0" } """);
        level.Build();
        // At 10 frames a second, a frame spans five physics steps. At 60 it is shorter than one,
        // so some frames have none.
        level.Host.FrameLength = 1f / framesPerSecond;
        // Starts the mover and the plate before the pivot is tilted.
        level.Host.Step();
        var pivot = level.Find("0000000b").Transform;
        pivot.EulerAngles = new Vector3(20, 0, 0);
        level.Host.Step(0.5f);

        // By 30 degrees a second.
        Assert.Equal(20 - 30 * 0.5f, pivot.EulerAngles.x, 0.1f);
    }

    [Theory]
    [InlineData("move_0", "MoveFragment")]
    [InlineData("rotate_0", "RotateFragment")]
    public void A_mover_that_restarts_itself_after_each_pass_does_not_multiply(string mover, string fragment)
    {
        // The mover's start refers to its own OnStepComplete, so the end of a pass starts the next
        // one. This needs "onetime=False".
        using var level = Load(
            $"{mover}_start=0000000a#{fragment}#OnStepComplete {mover}_onetime=False {mover}_distance=0,1,0 {mover}_duration=0.1",
            out var block);
        var passes = 0;
        // The common type finds the component for both movers.
        block.GetComponent<TranslateTween>()!.OnStepComplete += () => passes++;

        level.Host.Step(1.5f);
        // Only the passes within the last 0.1 seconds count, the length of one pass. After about
        // 15 passes, doubling would have led to 2^15 = 32768 movers.
        var before = passes;
        level.Host.Step(0.1f);

        // Each start adds another mover, up to a limit. Without the limit, their number would double with each pass.
        Assert.InRange(passes - before, 2, 100);
    }

    [Fact]
    public void A_copy_of_a_block_with_two_waves_has_both_waves()
    {
        using var level = Load("wavedeformer_0_amplitude=0.25 wavedeformer_1_amplitude=0.5", out var block);
        // The copy is made before either block is checked, so this also shows that copying leaves
        // the original's waves alone. Their order counts too.
        foreach (var waved in new[] { block, Copies.Make(block) })
            Assert.Equal([0.25f, 0.5f], waved.GetComponent<Deformable>()!.Deformers.Select(wave => ((WaveDeformer)wave).amplitude));
    }
}
