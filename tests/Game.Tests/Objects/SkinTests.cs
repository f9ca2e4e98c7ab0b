/*
 * Attaches skins from the template registry to a simulated ball and checks what they show after
 * hits, deaths, teleports and changes of speed. A typical test sets up the ball, attaches a skin
 * to its GameEntity, lets the host step, and then reads transforms, renderers, particles or
 * meshes. xUnit makes a new instance for each test case, so the ball run and the log recorder
 * start afresh and are disposed afterwards. Time passes only when the host steps, so the durations
 * have to suit the effect that is checked.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Templates;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class SkinTests : IDisposable
{
    private readonly BallRun run = new();
    private readonly LogRecorder heard = new();

    public void Dispose()
    {
        heard.Dispose();
        run.Dispose();
    }

    /// <summary>
    /// xUnit calls this without an instance of the class, so it registers the templates itself
    /// before it reads their paths.
    /// </summary>
    public static TheoryData<string> All()
    {
        AllTemplates.Register();
        return [.. TemplateRegistry.In("Entities/Actor/Skins").Where(path => !path.Contains("Coat"))];
    }

    [Theory]
    [MemberData(nameof(All))]
    public void Skins_survive_hits_and_deaths_and_leave_no_objects_behind(string path)
    {
        // Inactive objects count too, so a hidden leftover would make the last comparison fail.
        // The skin doesn't exist yet, so it has to be gone by then as well.
        var before = SceneManager.FindAll<Transform>(includeInactive: true).Count;
        var entity = run.Ball.GetComponent<GameEntity>()!;
        entity.Owner = Player.Defaults[1];
        var skin = TemplateRegistry.Create(path).GetComponent<Skin>()!;
        skin.Attach(entity);
        entity.Revive();
        run.Host.Step(0.1f);
        var names = Shown(skin);
        Assert.NotEmpty(names);

        // Two audible hits, two that stun, and one from above, which never does.
        var breakable = run.Ball.GetComponent<BreakableBall>()!;
        foreach (var impact in new[] { 7.15f, 8.8f, 10, 10, -20 }) breakable.CheckImpact(new Vector3(0, impact, 0));
        run.Host.Step(0.5f);
        breakable.ShatterBall(new Vector3(2, 20, 0));
        run.Host.Step(1);
        entity.Revive();
        run.Host.Step(0.1f);
        // The arrays are compared in order, so the revived skin must show the same renderers as
        // before: none still hidden, and no extra one left visible.
        Assert.Equal(names, Shown(skin));
        Assert.Equal(run.Body.Position, skin.Transform.Position, (a, b) => (a - b).Length < 0.01f);
        // The world scale is the radius of the ball, not its diameter.
        Assert.Equal(BallRun.Radius, skin.Transform.LossyScale.x, 0.01f);

        entity.Kill();
        run.Host.Step(0.1f);
        entity.Revive();
        // The skin is detached before it is destroyed, because the ball lives on. The five seconds
        // afterwards cover the deferred destruction and give effects of the last death time to
        // disappear.
        skin.Detach();
        EngineObject.DestroyLater(skin.SceneObject);
        run.Host.Step(5);
        Assert.Equal(before, SceneManager.FindAll<Transform>(includeInactive: true).Count);
        Assert.Empty(heard.Errors);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_metal_marble_makes_sparks_along_a_wall_but_not_if_the_wall_is_its_floor(bool fallsTowardsWall)
    {
        // The slab is 1 unit thick and its middle is at Radius + 0.5, so its near side is at x =
        // Radius. A ball with its middle at x = 0 just touches it.
        BallRun.AddFloor(new Vector3(BallRun.Radius + 0.5f, 0, 0), new Vector3(1, 20, 200));
        var entity = run.Ball.GetComponent<GameEntity>()!;
        entity.Owner = Player.Defaults[1];
        var skin = TemplateRegistry.Create("Entities/Actor/Skins/default").GetComponent<Skin>()!;
        skin.Attach(entity);
        var sparks = skin.GetComponentsInChildren<ParticleSystem>().Single(particles => particles.Name == "Sparks");

        // The marble must not touch the real floor, which would be a wall if gravity pulls sideways.
        if (fallsTowardsWall) run.Ball.GetComponent<Gravity>()!.Restore(Vector3.Right);
        run.Body.Position += Vector3.Up * (fallsTowardsWall ? 3 : 0);
        // Steering to the right presses the marble against the wall while it slides forward, about
        // 2 units in 0.2 seconds.
        run.Ball.Direction = Vector3.Right;
        run.Body.Velocity = Vector3.Forward * 10;
        run.Host.Step(0.2f);
        Assert.Equal(!fallsTowardsWall, sparks.Particles.Length > 0);
    }

    [Theory]
    [MemberData(nameof(All))]
    public void All_parts_of_a_skin_are_drawn_as_moving_objects(string path)
    {
        var skin = TemplateRegistry.Create(path).GetComponent<Skin>()!;
        skin.Attach(run.Ball.GetComponent<GameEntity>()!);
        // No frame has been stepped since the skin was attached, so the flag must already be set
        // by then.
        Assert.All(skin.Parts.SelectMany(part => part.GetComponentsInChildren<MeshRenderer>()), part => Assert.True(part.KeepsMoving));
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_returning_marble_has_no_trail_from_its_old_position(bool byTeleport)
    {
        var entity = run.Ball.GetComponent<GameEntity>()!;
        entity.Skin = TemplateRegistry.Create("Entities/Actor/Skins/Rainbow").GetComponent<Skin>()!;
        entity.Skin.Attach(entity);
        // The step lets the trail start 200 units below the place of return.
        run.Body.Position = new Vector3(0, -200, 0);
        run.Host.Step(0.1f);
        if (byTeleport) run.Ball.SceneObject.AddComponent<Journey>().Ride(new SceneObject("Exit").Transform, 0.1f, () => { });
        else entity.Revive(new ReturnPoint(Vector3.Up, Vector3.Down));
        run.Host.Step(0.2f);
        Assert.True(run.Ball.SceneObject.Active);
        // A trail that still reached back to the old position would be about 200 units high.
        Assert.InRange(entity.Skin.GetComponentInChildren<TrailRenderer>()!.Bounds.Size.y, 0, 3);
    }

    /// <summary>Delayed calls run after the skins have followed their balls, so the skin could lag behind by a frame.</summary>
    [Theory]
    [InlineData("default", false)]
    [InlineData("HBall", false)]
    [InlineData("Christmas", true)]
    public void A_marble_that_returns_is_drawn_at_its_new_position_at_once(string name, bool teleported)
    {
        var entity = run.Ball.GetComponent<GameEntity>()!;
        entity.Owner = Player.Defaults[0];
        var skin = TemplateRegistry.Create("Entities/Actor/Skins/" + name).GetComponent<Skin>()!;
        entity.Skin = skin;
        skin.Attach(entity);
        run.Host.Step(0.1f);
        if (teleported) entity.Show(false);
        else entity.Kill(Vector3.Up);

        var position = new Vector3(5, 1, 0);
        Routines.After(null, Wait.Seconds(0.5f), () =>
        {
            run.Ball.Transform.Position = position;
            if (teleported) entity.Show(true);
            else entity.Revive();
        });
        // The host stops at the first frame in which the ball has its new position. Stepping any
        // longer would let the skin catch up and hide a delay.
        Assert.True(run.Host.StepUntil(() => run.Ball.Transform.Position == position, 1));
        Assert.Equal(position, skin.Transform.Position);

        // Only the skin "Christmas" has one.
        foreach (var hat in SceneManager.FindAll<FloppyHat>())
            Assert.Equal((position.x, position.z), (hat.Transform.Position.x, hat.Transform.Position.z));
    }

    [Fact]
    public void The_hat_never_folds_back_on_itself()
    {
        TemplateRegistry.Create("Entities/Actor/Skins/Christmas").GetComponent<Skin>()!.Attach(run.Ball.GetComponent<GameEntity>()!);
        // The ball and its hat are kept for all velocities, so each change starts from the shape
        // that the previous one left. The last one is a sudden stop.
        foreach (var velocity in new Vector3[] { new(0, 0, 12), new(0, 0, -12), new(12, 0, 0), new(0, 5, 0), Vector3.Zero })
        {
            run.Body.Velocity = velocity;
            for (var frame = 0; frame < 60; frame++)
            {
                run.Host.Step();

                // The vertices lie in rings around the middle of the cap.
                var cloth = SceneManager.Find<FloppyHat>()!.cloth.SharedMesh!.Vertices;
                // Each ring has 14 vertices, and their mean is its middle. This depends on the
                // order of the vertices in the mesh, so another number per ring has to be changed
                // here, too.
                var middle = cloth.Chunk(14).Select(ring => ring.Aggregate((a, b) => a + b) / ring.Length).ToList();
                var directions = middle.Zip(middle.Skip(1), (below, above) => (above - below).Normalized).ToList();
                // Two neighbouring sections may differ by less than 60 degrees, whose cosine is
                // 0.5. This is checked after every frame because a fold could be brief.
                Assert.All(directions.Zip(directions.Skip(1)), pair => Assert.True(Vector3.Dot(pair.First, pair.Second) > 0.5f));
            }
        }
    }

    /// <summary>
    /// Names can be compared by value, and they come in the order in which the renderers are found.
    /// </summary>
    private static string[] Shown(Skin skin) =>
        [.. skin.GetComponentsInChildren<Renderer>().Where(renderer => renderer.Enabled).Select(renderer => renderer.Name)];

    [Fact]
    public void Each_player_has_a_marble_of_another_colour()
    {
        // The list is needed because the query creates balls and skins. Without it, each of the
        // two checks below would create them again.
        var marbles = Player.Defaults.Select(player =>
        {
            var entity = BallRun.AddBall(new Vector3((int)player.Slot * 2, 1, 0)).GetComponent<GameEntity>()!;
            entity.Owner = player;
            var skin = TemplateRegistry.Create("Entities/Actor/Skins/default").GetComponent<Skin>()!;
            skin.Attach(entity);
            run.Host.Step();
            return skin.GetComponentInChildren<MarbleRenderer>()!;
        }).ToList();

        // Red and green suffice to tell the colours apart. The materials differ, too.
        Assert.Equal(Style.Players, marbles.Select(marble => marble.Color), (a, b) => Math.Abs(a.r - b.r) + Math.Abs(a.g - b.g) < 0.01f);
        // Four different looks mean that no two of the players share one.
        Assert.Equal(4, marbles.Select(marble => marble.Look).Distinct().Count());
    }
}
