/*
 * Checks how bumpers push a marble and flash, and how a rail builds its caps. Place creates a
 * bumper from its template and finishes its loading, and Hit then drives the ball of a BallRun
 * towards it until it glows. The glow is therefore both the signal that ends the approach and a
 * result in its own right. The last test builds a level instead, because it is about stored
 * settings and materials.
 */
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Blocks;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class BumperTests
{
    /// <summary>
    /// No level loads these bumpers, so OnLoaded is called here. It comes after the position and
    /// scale are set, so that the parts find their final values.
    /// </summary>
    private static Bumper Place(string id, Vector3 position, float yaw = 0, Vector3? scale = null)
    {
        var bumper = TemplateRegistry.Create("Static/" + id);
        bumper.Transform.SetPositionAndRotation(position, Quaternion.Euler(0, yaw, 0));
        bumper.Transform.LocalScale = scale ?? Vector3.One;
        foreach (var part in bumper.GetComponents<IBlockLoaded>()) part.OnLoaded();
        return bumper.GetComponent<Bumper>()!;
    }

    /// <summary>
    /// Red stands for the whole colour: 0 means that the bumper isn't flashing.
    /// </summary>
    private static float Glow(Bumper bumper) => bumper.BumperRenderer!.SharedMaterial!.GetColor("_EmissionColor").r;

    /// <summary>Rolls along z at a steady speed until the bumper flashes, and returns the velocity after that.</summary>
    private static Vector3 Hit(BallRun run, Bumper bumper, float speed)
    {
        run.Host.Step();
        // Gives up after 200 steps. A marble that misses then returns with its own velocity, which
        // the callers' checks refuse.
        for (var i = 0; i < 200 && Glow(bumper) == 0; i++)
        {
            // Renewed before each step, so that friction doesn't slow the marble. The loop ends
            // right after the step with the hit, so the push isn't overwritten.
            run.Body.Velocity = Vector3.Forward * speed;
            // Speed divided by radius is the spin of a ball that rolls without sliding.
            run.Body.AngularVelocity = Vector3.Right * (speed / BallRun.Radius);
            run.Host.Step();
        }

        return run.Body.Velocity;
    }

    [Theory]
    [InlineData(8, 16, 8)]
    [InlineData(12, 5, 12)] // The lower limit takes precedence.
    [InlineData(1e38f, 1e38f, 1000)] // No bumper pushes harder than this.
    public void A_round_bumper_pushes_marbles_back_horizontally_and_flashes(float least, float most, float expected)
    {
        using var run = new BallRun();
        var bumper = Place("RoundBumper", new Vector3(0, 0, 3));
        // Made from the same template but out of reach. It must stay dark when the first one
        // flashes.
        var other = Place("RoundBumper", new Vector3(9, 0, 3));
        bumper.minForce = least;
        bumper.maxForce = most;

        Assert.True(Vector3.Distance(Vector3.Back * expected, Hit(run, bumper, speed: 6)) < 0.01f);
        Assert.Equal(0, Glow(other));
        run.Host.Step(0.6f);
        Assert.Equal(0, Glow(bumper)); // The flash is over.
    }

    /// <summary>The push is 1.2 times the marble's speed, but at least 8 and at most 16.</summary>
    [Theory]
    [InlineData(3, 8)]
    [InlineData(10, 12)]
    [InlineData(12, 14.4f)]
    [InlineData(19, 16)]
    [InlineData(30, 16)]
    public void A_corner_bumper_deflects_marbles_by_a_right_angle(float speed, float expected)
    {
        // At a speed of 30, the marble covers 0.6 units in a physics step. Different distances let
        // it touch the bumper at different moments of a step.
        foreach (var distance in new[] { 4, 4.1f, 4.2f, 4.3f })
        {
            using var run = new BallRun();
            // Turned by 225 degrees, the bumper meets the marble diagonally and sends it from
            // forward to left.
            var bumper = Place("CornerBumper", new Vector3(0, 0, distance), yaw: 180 + 45, scale: new Vector3(3, 1, 0.5f));
            var velocity = Hit(run, bumper, speed);
            // For example, 12 * 1.2 = 14.4 lies within the limits, 3 * 1.2 = 3.6 is raised to 8,
            // and 19 * 1.2 = 22.8 is lowered to 16.
            Assert.True(Vector3.Distance(Vector3.Left * expected, velocity) < 0.6f, $"{velocity} from {distance}");
        }
    }

    [Fact]
    public void A_floor_bumper_throws_a_marble_up_without_stunning_it()
    {
        using var run = new BallRun();
        var velocity = Hit(run, Place("BlockBumper", new Vector3(0, 0, 3)), 10);
        Assert.InRange(velocity.y, 8.9f, 9.1f);
        // The marble keeps nearly all of its forward speed of 10.
        Assert.InRange(velocity.z, 9, 10);
        // Runs for the whole second unless the effect appears, so that a late stun is noticed too.
        Assert.False(run.Host.StepUntil(() => run.Ball.GetComponent<GameEntity>()!.HasEffect("dizzy"), 1));
    }

    /// <summary>The rail is a quarter of a circle with a radius of 2. The marble hits its middle or its end.</summary>
    [Theory]
    [InlineData(-1.41f, false)]
    [InlineData(-2, true)]
    public void A_rail_and_its_caps_push_marbles_back_and_flash_together(float x, bool onCap)
    {
        using var run = new BallRun();
        var rail = (ProceduralBumper)Place("ProceduralBumper", new Vector3(x, 0, 3));
        // Well above the speed of 5, so this limit decides the push.
        rail.MinForce = 11;

        var velocity = Hit(run, rail, 5);
        Assert.InRange(velocity.Length, 10.9f, 11.1f);
        // At the middle, 2 * cos(45) = 1.41, the rail faces diagonally, and the push of 11 splits
        // into about -7.8 along x and z. The cap sends the marble straight back.
        Assert.True(onCap ? velocity.z < -10.9f : velocity is { x: < -3, z: < -3 }, velocity.ToString());
        // Hit watches only the rail's own glow, so a hit on a cap has already made the rail flash
        // as well.
        Assert.All(rail.GetComponentsInChildren<RoundBumper>(), cap => Assert.Equal(Glow(rail), Glow(cap)));
    }

    [Theory]
    [InlineData("None", 0)]
    [InlineData("End", 1)]
    [InlineData("Both", 2)]
    public void A_rail_has_the_stored_caps_in_the_colour_of_its_level(string caps, int count)
    {
        using var level = new TestLevel();
        // The last two digits of the value are the opacity, so the colour is 0x00FF00. The
        // material has to be there before the level is built.
        level.With("materials/Accent.json",
            """{ "Name": "Accent", "Properties": [{ "Key": "_Color", "Type": "Color", "Value": "0x00FF00FF" }] }""");
        level.WithBlocks($$""" "GUID": "a", "ID": "ProceduralBumper", "Attributes": { "proceduralbumper_0_caps": "{{caps}}" } """).Build();
        var rail = level.Find("a").GetComponent<ProceduralBumper>()!;
        // Changes the curve after loading, so the caps have to move to its new ends.
        rail.Curve = BezierCurve.CreateQuadrantXz(5);
        var endOfRail = new Vector3(0, 0, 5);

        var built = rail.GetComponentsInChildren<RoundBumper>();
        Assert.Empty(level.Messages);
        Assert.Equal(count, built.Count);
        if (count > 0) Assert.True(Vector3.Distance(endOfRail, built[^1].Transform.Position) < 0.01f);
        // Includes the rail itself, so that it and its caps have the same colour.
        Assert.All(built.Append<Bumper>(rail), part => Assert.Equal(Color.Rgb(0x00FF00), part.BumperRenderer!.SharedMaterial!.Color));
        Assert.Empty(new LevelSerializer().Serialize(rail.SceneObject, ignoreRoot: false)!.Children); // Only the setting is stored.
    }
}
