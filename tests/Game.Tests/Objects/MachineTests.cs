/*
 * Builds small levels from block descriptions, steps the physics and checks where the machines'
 * moving parts are. Place covers the common case of one block: it writes the description with
 * Item, builds the level and returns the machine's component. Tests with several blocks call Item
 * and Build themselves. Attributes travel as stored text, so loading them is tested along with the
 * movement. Complaints end up in two places, the level's messages and the recorder of logged
 * errors. A step without a length takes 0.02 seconds.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Blocks;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

/// <summary>Machines by themselves, as levels set them up.</summary>
public sealed class MachineTests : IDisposable
{
    private readonly TestLevel level = new();
    private readonly LogRecorder heard = new();

    public void Dispose()
    {
        heard.Dispose();
        level.Dispose();
    }

    /// <param name="attributes">Each as "name=value", for the fragment that is named like the template.</param>
    private static string Item(string guid, string id, params string[] attributes)
    {
        // Item("a", "Mace", "length=5") stores "mace_0_length": "5". Only the text between the
        // first and the second equals sign becomes the value, so a value can't contain one.
        var stored = attributes.Select(text => text.Split('=')).Select(pair => $"\"{id.ToLowerInvariant()}_0_{pair[0]}\": \"{pair[1]}\"");
        // This is the inside of a JSON object, without the outer braces. With two dollar signs,
        // single braces are plain text and double ones insert a value.
        return $$""" "Name": "{{id}}", "GUID": "{{guid}}", "ID": "{{id}}", "Attributes": { {{string.Join(", ", stored)}} } """;
    }

    private T Place<T>(string id, params string[] attributes) where T : class
    {
        // The block's GUID is "a", by which tests can find it again. A message from the build
        // fails the test here, before a wrong position could confuse the reader.
        level.WithBlocks(Item("a", id, attributes)).Build();
        Assert.Empty(level.Messages);
        return level.Find("a").GetComponent<T>()!;
    }

    /// <summary>
    /// PathThrough("0,0,0") gives "False|0,0,0&amp; 0,0,0&amp; 0,0,0&amp; Broken&amp; 0", and each
    /// further point adds another part that begins with a bar.
    /// </summary>
    private static string PathThrough(params string[] points) =>
        "False" + string.Concat(points.Select(point => $"|{point}& 0,0,0& 0,0,0& Broken& 0"));

    /// <summary>A pass takes a second, with a rest of 0.2 seconds before and after it.</summary>
    [Theory]
    [InlineData(0.1f, 0, false)]
    [InlineData(0.7f, 0.5f, true)]
    [InlineData(1.4f, 1, false)]
    [InlineData(2.1f, 0.5f, true)]
    [InlineData(2.8f, 0, false)]
    public void A_knife_moves_back_and_forth_and_is_hidden_at_both_ends(float seconds, float part, bool isOut)
    {
        // The rests of two passes add up at the ends: out from 0.2 to 1.2, rest until 1.6, back
        // until 2.6, rest until 2.8. So 0.7 and 2.1 are the middles of the passes.
        var knife = Place<Knife>("Knife", "path=" + PathThrough("0,0,0", "4,3,0"));
        level.Host.Step(seconds);
        // The path's y becomes z on the floor, so (4, 3, 0) ends at (4, 0, 3). The height is left
        // out because the blade sinks at the ends.
        Assert.InRange(Vector3.Distance(new Vector3(4, 0, 3) * part, knife.blade.Position.SetY(0)), 0, 0.01f);
        Assert.Equal(isOut, knife.blade.GetComponent<MeshRenderer>()!.Bounds.Max.y > 0.01f);
    }

    [Fact]
    public void A_sinking_knife_doesnt_stick_out_below_a_thin_floor()
    {
        var blade = Place<Knife>("Knife").blade.GetComponent<MeshRenderer>()!;
        var heights = new List<(float Bottom, float Top)>();
        // 140 frames of 0.02 seconds are 2.8 seconds, one full movement back and forth with its
        // rests.
        for (var frame = 0; frame < 140; frame++)
        {
            level.Host.Step(0.02f);
            heights.Add((blade.Bounds.Min.y, blade.Bounds.Max.y));
        }

        Assert.All(heights, height => Assert.InRange(height.Bottom, -0.21f, 0.21f));
        // A blade that never came out would pass the check above, so one frame must show it at
        // full height.
        Assert.Contains(heights, height => height is { Bottom: < 0.01f, Top: > 1.6f });
    }

    [Fact]
    public void A_turned_knife_faces_along_its_path_and_stays_on_it()
    {
        // The path runs from x = -2 to x = 2, and turned by 90 degrees from z = 2 to z = -2.
        var knife = Place<Knife>("Knife", "easehorizontal=InOutBack", "circular=True");
        knife.Transform.EulerAngles = new Vector3(0, 90, 0);
        // After 0.7 seconds the blade is in the middle of its first pass, where its direction is
        // clearest.
        level.Host.Step(0.7f);
        Assert.Equal(-1, knife.blade.Forward.z, 3);

        // Shortly before the end of the pass, the ease overshoots.
        level.Host.Step(0.4f);
        // At 1.1 seconds, 0.9 of the pass is over. The blade has to wait at the end of the path
        // instead of following the ease beyond it.
        Assert.True(new Vector3(0, 0, -2) == knife.blade.Position);
    }

    [Fact]
    public void A_knifes_slot_is_as_long_as_the_blade_reaches_but_ends_with_the_floor()
    {
        // The path runs from x = -2 to x = 2, and the floor begins at x = -2.5.
        var knife = Place<Knife>("Knife");
        BallRun.AddFloor(new Vector3(7.5f, -1, 0), new Vector3(20, 2, 20)).SceneObject.Layer = Layers.Ground;
        // The floor is added after the build, so the slot can only be fitted to it in a step.
        level.Host.Step();
        var slot = knife.stripes.SharedMesh!.Bounds;
        // The blade reaches 0.95 beyond the path. On this side that would be -2.95, but the floor
        // ends the slot at -2.5; on the other side the full 2.95 remains.
        Assert.InRange(slot.Min.x, -2.5f, -2.4f);
        Assert.Equal(2.95f, slot.Max.x, 0.01f);

        // The added end lies lower than the path of another knife that may continue there.
        Assert.True(slot.Min.y < -0.005f);
    }

    /// <summary>
    /// One of the knives may be turned, or its path drawn backwards. Different stripes in one plane would flicker. Paths are drawn in x and
    /// y, but lie on the floor.
    /// </summary>
    [Theory]
    [InlineData(true, 180, false)]
    [InlineData(true, 120, false)]
    [InlineData(true, 90, true)]
    [InlineData(false, 180, false)]
    [InlineData(false, 0, true)]
    public void Knives_that_share_a_slot_draw_the_same_stripes(bool isRing, float angle, bool backwards)
    {
        var knife = Place<Knife>("Knife");
        // Has to be read before the first call of FindRedStripes, which replaces the knife's path.
        var slot = isRing ? BezierCurve.CreateCircleXy(5) : knife.path;
        var redStripes = FindRedStripes(slot);
        // One knife draws both slots in turn, and the angle is applied to the stripes afterwards.
        // A ring covers itself at any angle, a straight slot through the centre only at 0 and 180
        // degrees.
        var others = FindRedStripes(backwards ? slot.Reverse() : slot).Select(stripe => Quaternion.Euler(0, angle, 0) * stripe);
        Assert.All(others, other => Assert.Contains(redStripes, stripe => Vector3.Distance(stripe, other) < 0.05f));

        Vector3[] FindRedStripes(BezierCurve path)
        {
            knife.path = path;
            knife.UpdatePath();
            var mesh = knife.stripes.SharedMesh!;

            // Two triangles each.
            var stripes = mesh.GetTriangles(0).Select(corner => mesh.Vertices[corner]).Chunk(2 * 3);
            // The spread reads the mesh right now. A lazy sequence would be read after the next
            // call has redrawn the same knife. The centre of a stripe doesn't depend on the order
            // of its corners, which a reversed path changes.
            return [.. stripes.Select(stripe => Bounds.Around(stripe).center)];
        }
    }

    /// <summary>
    /// The mace rests ahead at 5 until its delay is over, and passes the top at a height of 5 on
    /// its way back. The sample at 328 seconds would reveal small errors that add up over many
    /// swings.
    /// </summary>
    [Theory]
    [InlineData(1.9f, 0, 5)]
    [InlineData(3, 0, -5)]
    [InlineData(3.88f, 5, 0)]
    [InlineData(5.2f, 0, 5)]
    [InlineData(328, 0, -5)]
    public void A_mace_swings_over_the_top_after_its_delay_and_keeps_its_rhythm(float seconds, float height, float ahead)
    {
        var mace = Place<MaceEnemy>("Mace", "delay=2", "length=5");
        level.Host.Step(seconds);
        Assert.InRange(Vector3.Distance(new Vector3(0, height, ahead), mace.head.Position), 0, 0.2f);
        // The arm is 0.2 shorter than the length that was set.
        Assert.Equal(4.8f, mace.arm.LocalScale.z, 4);
    }

    [Fact]
    public void A_mirrored_mace_hits_marbles_at_the_same_distance()
    {
        var mace = Place<MaceEnemy>("Mace");
        mace.Transform.LocalScale = new Vector3(-1, 1, -1);
        // Placed after the mirroring and along a world axis, so the distance of 1.05 is not
        // affected by the mace's scale.
        BallRun.AddBall(mace.head.Position + Vector3.Right * 1.05f);
        level.Host.Step();
        Assert.True(mace.breakBallOnContact[0].HoldsBall);
    }

    /// <summary>
    /// A cycle takes 0.2 + 0.5 + 1 = 1.7 seconds. At 0.46 the glove has done 0.26 / 0.5 = 0.52 of
    /// its way back, so 0.48 * 2.75 = 1.32 remain. At 1.9 it is fully out for the second time.
    /// </summary>
    [Theory]
    [InlineData(0.2f, -2.75f)]
    [InlineData(0.46f, -1.32f)]
    [InlineData(1.6f, 0)]
    [InlineData(1.9f, -2.75f)]
    public void A_glove_strikes_towards_the_back_of_its_block(float seconds, float z)
    {
        var punch = Place<Punch>("Punch", "punchtime=0.2", "retracttime=0.5", "interval=1");
        level.Host.Step(seconds);
        Assert.Equal(z, punch.glove.Position.z, 0.01f);
    }

    [Fact]
    public void A_glove_without_durations_jumps_out_and_back()
    {
        // A cycle takes 0.1 seconds: a physics step out, one back, and the interval.
        var punch = Place<Punch>("Punch", "punchtime=0", "retracttime=0", "interval=0.06");
        var punches = 0;
        for (var step = 0; step < 50; step++)
        {
            level.Host.Step();
            var isOut = punch.glove.Position.z < -2.7f;
            // The glove stays out for a single step, so counting steps equals counting punches: 50
            // steps are one second, or ten cycles.
            if (isOut) punches++;
        }

        Assert.Equal(10, punches, 1f);
    }

    [Fact]
    public void An_emitter_has_as_many_copies_as_its_times_allow()
    {
        // The material has to be there before Place builds the level.
        level.With("materials/Stone.json", """{ "Name": "Stone" }""");
        var emitter = Place<Emitter>("Emitter", "interval=2", "lifespan=5");
        var counts = new List<int>();
        // The half second keeps the samples away from the moments at which copies appear or
        // vanish. Copies come at 0, 2, 4 and 6 seconds and last 5: at 4.5 there are three, at 5.5
        // the first is gone, and at 6.5 the fourth has come.
        level.Host.Step(0.5f);
        for (var second = 0; second < 8; second++)
        {
            counts.Add(emitter.GetComponentsInChildren<Boulder>().Count);
            level.Host.Step(1);
        }

        Assert.Equal([1, 1, 2, 2, 3, 2, 3, 2], counts);

        // Boulders have the level's material "Stone".
        var stone = level.Resources.MaterialProvider.GetMaterial("Stone")!;
        Assert.Contains(stone, emitter.GetComponentInChildren<Boulder>()!.GetComponent<Renderer>()!.SharedMaterials);
    }

    [Fact]
    public void Boulders_do_not_pile_up_on_a_level_floor()
    {
        var emitter = Place<Emitter>("Emitter");
        emitter.Transform.Position = Vector3.Up;
        BallRun.AddFloor(Vector3.Down, new Vector3(500, 2, 500));
        level.Host.Step(31);
        // Children are in order of release, so the first is the oldest one left and has rolled the
        // farthest. Had the boulders blocked each other, it would lie short of 10.
        var released3SecondsAgo = emitter.GetComponentsInChildren<Boulder>()[0];
        Assert.Equal(10, released3SecondsAgo.Transform.Position.z, 0.5f);
    }

    [Fact]
    public void An_emitter_copies_a_block_and_falls_back_on_boulders()
    {
        level.WithBlocks(Item("a", "Emitter", "toemit=b"), Item("b", "Mace", "length=4")).Build();
        level.Host.Step(1);
        // The original is not a child of the emitter, so this finds only the copy.
        var copy = Assert.Single(level.Find("a").GetComponentsInChildren<MaceEnemy>());
        Assert.Equal(-4, copy.head.Position.z, 0.01f); // As far away as the original's length.

        // Changed while the level runs, so the next release has to notice that there is nothing
        // left to copy.
        level.Find("a").GetComponent<EmitterFragment>()!.Attributes.Single(attribute => attribute.Name == "ToEmit").Value = null;
        level.Host.Step(1.5f);
        Assert.Single(level.Find("a").GetComponentsInChildren<Boulder>());
        Assert.Empty(heard.Errors);
    }

    [Theory]
    [InlineData("a", "b")]
    [InlineData("b", "a")]
    [InlineData("none", "none")]
    public void Emitters_cannot_flood_a_level(string first, string second)
    {
        // The errors are part of what is tested, so they are announced first.
        LoggedErrors.Expect("[Emitter]");

        // An emitter of a missing block releases boulders.
        level.WithBlocks(
            Item("a", "Emitter", "toemit=" + first, "interval=0", "lifespan=1e9"),
            Item("b", "Emitter", "toemit=" + second, "interval=0", "lifespan=1e9")).Build();
        level.Host.Step(8);
        Assert.InRange(SceneManager.FindAll<Transform>().Count(), 1, LevelBudget.Limit(BudgetKind.Objects));
        Assert.InRange(SceneManager.FindAll<Boulder>().Count(), 0, 500); // Each takes 100 of the level's 50,000 simulated points.
        // At least one complaint must tell the level's author that something was held back.
        Assert.InRange(heard.Errors.Count + level.Messages.Count(), 1, 3); // Not one for each copy.
    }

    [Fact]
    public void A_saw_waits_for_its_trigger_and_moves_in_bursts()
    {
        // Moves for half a second, then rests as long.
        var saw = Place<Saw>("Saw", "autoplay=False", "speed=4", "delay=1");
        var done = 0;
        saw.blade.OnDone += () => done++;
        level.Host.Step(3);
        var start = saw.blade.Transform.Position;
        // Before its trigger the blade is hidden by a scale of zero.
        Assert.Equal(Vector3.Zero, saw.blade.Transform.LocalScale);

        // The delay doesn't pass during a pause.
        saw.EnableTrigger();
        // The scale is shared by everything that runs on this clock, so it has to be set back
        // before the next steps.
        Clock.Scale = 0;
        level.Host.Step(3);
        Clock.Scale = 1;

        // Before the end of the delay, then in the first rest.
        level.Host.Step(0.9f);
        // 0.9 seconds are just short of the delay of 1. The next 0.7 lead to 1.6, after a burst
        // from 1 to 1.5 that covers 4 * 0.5 = 2 units along the path. The rest lasts until 2, so
        // the blade is still in place at 1.9.
        Assert.Equal(start, saw.blade.Transform.Position);
        level.Host.Step(0.7f);
        var resting = saw.blade.Transform.Position;
        Assert.Equal(1.85f, Vector3.Distance(start, resting), 0.1f); // A little less than 2, because the path is a circle.
        level.Host.Step(0.3f);
        Assert.Equal(resting, saw.blade.Transform.Position);

        // While the blade moves, another trigger has no effect.
        level.Host.Step(5);
        saw.EnableTrigger();
        level.Host.Step(8);
        // A second run, started or queued by the late trigger, would have raised the count to 2.
        Assert.Equal(1, done);
        Assert.Empty(heard.Errors);
    }

    [Theory]
    [InlineData(6, true)]
    [InlineData(1, false)]
    public void A_slime_stays_within_its_fence_and_reuses_its_stains(float width, bool moves)
    {
        var slime = Place<SlimeAi>("Slime");
        var fence = new SceneObject("Fence") { Layer = Layers.Boundary }.AddComponent<BoxCollider>();
        fence.IsTrigger = true;
        // Raised by half its height, so the fence stands on the ground.
        fence.Center = Vector3.Up * 0.5f;
        fence.Size = new Vector3(width, 1, width);
        slime.Boundaries = fence;
        var farthest = 0f;
        for (var i = 0; i < 200; i++)
        {
            level.Host.Step(0.3f);
            // The fence is square, so the larger of the two axes tells how close the slime came to
            // its edge.
            farthest = MathF.Max(farthest, MathF.Max(MathF.Abs(slime.Transform.Position.x), MathF.Abs(slime.Transform.Position.z)));
        }

        // Each hop is one unit long, so the slime can't move in the small fence. In the large one, it comes near the edge at some time.
        var (min, max) = moves ? (2, width / 2) : (0, 0);
        Assert.InRange(farthest, min, max);

        // A new one every 0.8 seconds, each for 4 to 6 seconds: about 5 to 7 at once.
        Assert.InRange(SceneManager.FindAll<SlimeAnimation>().Count(), 4, 8);
    }

    [Theory]
    [InlineData("Saw", "Blade")]
    [InlineData("Slime", "Body")]
    [InlineData("Blocker", "Body")]
    public void Moving_parts_of_a_mirrored_block_face_the_way_they_move(string id, string part)
    {
        BallRun.AddFloor(Vector3.Down, new Vector3(500, 2, 500)).SceneObject.Layer = Layers.Ground;
        var block = Place<Block>(id).Transform;
        block.LocalScale = new Vector3(-1, 1, 1);
        var visible = block.GetComponentsInChildren<Transform>().First(child => child.Name == part);
        var (distance, ahead) = (0f, 0f);
        for (var i = 0; i < 400; i++)
        {
            var before = visible.Position;
            level.Host.Step();
            var direction = (visible.Position - before).SetY(0);
            distance += direction.Length;
            // TransformVector includes the mirrored scale, which the rotation alone would not
            // show. The product with a unit vector is the part of the movement that goes the way
            // the part faces.
            ahead += Vector3.Dot(direction, visible.TransformVector(Vector3.Forward).Normalized);
        }

        // At least 0.9 of the way has to lead forwards. The minimum of 1 keeps a part that stands
        // still from passing.
        Assert.InRange(ahead, MathF.Max(1, distance * 0.9f), distance);
    }

    [Theory]
    [InlineData("Slime")]
    [InlineData("Blocker")]
    public void Hopping_enemies_stay_on_moving_ground(string id)
    {
        var block = Place<Block>(id).Transform;
        var ferry = BallRun.AddFloor(Vector3.Zero, new Vector3(50, 2, 50));
        // Lowers the floor by half its height, so its top is the ferry's own plane y = 0. That is
        // why the local heights below are compared with 0.
        ferry.Center = Vector3.Down;
        ferry.SceneObject.Layer = Layers.Ground;
        block.SetParent(ferry.Transform);
        for (var i = 0; i < 400; i++)
        {
            // Rises by one unit a second and tilts slowly, to nearly 8 units and 20 degrees at the
            // end.
            ferry.Transform.SetPositionAndRotation(new Vector3(0, 0.02f * i, 0), Quaternion.Euler(0, 0, 0.05f * i));
            level.Host.Step();
        }

        // The lower limit shows that the enemy really hopped, the upper one that it was not thrown
        // off.
        Assert.InRange(block.LocalPosition.SetY(0).Length, 1, 20);
        Assert.Equal(0, block.LocalPosition.y, 0.01f);
        foreach (var stain in SceneManager.FindAll<SlimeAnimation>())
        {
            Assert.Equal(0, ferry.Transform.InverseTransformPoint(stain.Transform.Position).y, 0.01f);
            Assert.Equal(0, Quaternion.Angle(ferry.Transform.Rotation, stain.Transform.Rotation), 0.2f);
        }
    }

    [Fact]
    public void Blocks_released_by_a_turning_emitter_keep_their_direction()
    {
        level.WithBlocks(Item("a", "Emitter", "toemit=b", "interval=9", "lifespan=9"), Item("b", "Block")).Build();
        // Added to the original before the first release, so that the copy moves too.
        MoveFragment.Add(level.Find("b"));
        level.Find("b").GetComponent<Move>()!.Distance = Vector3.Forward * 4;
        var emitter = level.Find("a").Transform;
        var count = emitter.ChildCount;
        Assert.True(level.Host.StepUntil(() => emitter.ChildCount > count, 10));
        // The new copy is the last child, at the index that equals the former count. With an
        // interval of 9 seconds no second one appears during the test.
        var plank = emitter.GetChild(count);
        for (var i = 0; i < 40; i++)
        {
            level.Host.Step();
            // The plank is a child of the emitter, so these turns, 120 degrees in all, would swing
            // it around if it didn't make up for them.
            emitter.EulerAngles += Vector3.Up * 3;
        }

        // The plank follows the last turn in the next step. It has moved for 0.8 seconds, by 4 units a second.
        level.Host.Step();
        Assert.Equal(0, plank.Position.x, 0.01f);
        Assert.InRange(plank.Position.z, 2.5f, 4);
    }

    [Fact]
    public void A_saw_follows_its_path_on_moving_ground()
    {
        // Unlike a knife's path, this one is not laid onto the floor: it runs along z at x = 2.
        var saw = Place<Saw>("Saw", "speed=4", "path=" + PathThrough("2,0,0", "2,0,9"));
        for (var i = 0; i < 100; i++)
        {
            saw.Transform.Parent!.SetPositionAndRotation(new Vector3(0, 0.02f * i, 0), Quaternion.Euler(0, 0.5f * i, 0));
            level.Host.Step();
            // Measured in the space of the moving ground, where the path stands still. A blade
            // that lagged behind the ground would leave x = 2.
            Assert.Equal(2, saw.blade.Transform.LocalPosition.x, 0.01f);
        }

        // 100 steps are 2 seconds, so at a speed of 4 the blade can get no farther than 8.
        Assert.InRange(saw.blade.Transform.LocalPosition.z, 2, 8);
    }

    [Fact]
    public void Running_machines_allocate_no_memory()
    {
        level.WithBlocks(Item("a", "Slime"), Item("b", "Mace"), Item("c", "Punch"), Item("d", "Knife"), Item("e", "Vacuum")).Build();
        BallRun.AddFloor(Vector3.Down, new Vector3(500, 2, 500));
        // The two minutes let lists and pools grow to their final size, since that growth would
        // count as well.
        level.Host.Step(120);
        // Counts the allocations of this thread alone, so it covers the work that the host does
        // within Step on the calling thread.
        var before = GC.GetAllocatedBytesForCurrentThread();
        level.Host.Step(10);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    public static TheoryData<string, string> Numbers => new()
    {
        { "Knife", "time delay" },
        { "Saw", "speed frequency delay" },
        { "Mace", "delay length hitduration retractduration" },
        { "Punch", "punchtime retracttime interval" },
        { "Emitter", "lifespan delay interval" },
        { "Vacuum", "agroradius forceradius force traveldistance" },
    };

    [Theory]
    [MemberData(nameof(Numbers))]
    public void Extreme_numbers_cause_no_errors_in_machines(string id, string attributes)
    {
        // 3e38 is close to the largest float, so doubling it gives infinity. 1e-38 is below the
        // smallest normal float, and 2000000000 is close to the largest int.
        string[] extremes = ["0", "-3e38", "3e38", "1e-38", "2000000000"];
        var names = attributes.Split(' ');
        // Each value is tried in one attribute at a time and then in all of them at once. For the
        // knife's two attributes that makes 5 * 2 + 5 = 15 blocks in one level.
        var alone = extremes.SelectMany(value => names.Select(name => new[] { $"{name}={value}" }));
        var together = extremes.Select(value => Array.ConvertAll(names, name => $"{name}={value}"));
        level.WithBlocks([.. alone.Concat(together).Select((values, i) => Item($"m{i}", id, values))]).Build();
        BallRun.AddFloor(Vector3.Down, new Vector3(50, 2, 50));
        level.Host.Step(1.5f);
        Assert.Empty(heard.Errors);
    }

    /// <summary>
    /// A single point, two equal points without a length or direction between them, and points
    /// whose distance overflows a float.
    /// </summary>
    [Theory]
    [InlineData("0,0,0")]
    [InlineData("1,1,1", "1,1,1")]
    [InlineData("-3e38,3e38,3e38", "3e38,-3e38,0", "0,0,1")]
    public void Degenerate_paths_cause_no_errors_in_blades(params string[] points)
    {
        var path = "path=" + PathThrough(points);
        level.WithBlocks(Item("a", "Knife", path), Item("b", "Saw", path, "target=c", "resolution=2000000000"), Item("c", "Block")).Build();
        // Long enough for the default movement of a knife, 2.8 seconds back and forth, so both
        // ends of the path are reached.
        level.Host.Step(3);
        Assert.Empty(heard.Errors);
    }

    [Fact]
    public void The_editor_redraws_a_knifes_path_when_it_changes()
    {
        level.WithBlocks(Item("a", "Knife")).Build(forEditor: true);
        // Lets the knife draw its first path, so the check below can only succeed with a redrawn
        // one.
        level.Host.Step();
        level.Find("a").GetComponent<KnifeFragment>()!.Path.Value = new BezierCurve([new(Vector3.Zero), new(new Vector3(4, 3, 0))]);
        // No step comes after the change, so setting the value has to redraw the line at once.
        Assert.True(new Vector3(4, 0, 3) == Assert.Single(level.Find("a").GetComponentsInChildren<LineRenderer>()).Points[^1]);
    }
}
