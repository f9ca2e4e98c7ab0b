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
    private readonly HeardLog heard = new();

    public void Dispose()
    {
        heard.Dispose();
        run.Dispose();
    }

    public static TheoryData<string> All()
    {
        AllTemplates.Register();
        return [.. TemplateRegistry.In("Entities/Actor/Skins").Where(path => !path.Contains("Coat"))];
    }

    [Theory]
    [MemberData(nameof(All))]
    public void Skins_go_through_everything_and_leave_nothing_behind(string path)
    {
        var before = SceneManager.FindAll<Transform>(includeInactive: true).Count;
        var entity = run.Ball.GetComponent<GameEntity>()!;
        entity.Owner = Player.Defaults[1];
        var skin = TemplateRegistry.Create(path).GetComponent<Skin>()!;
        skin.Attach(entity);
        entity.Revive();
        run.Host.Step(0.1f);
        var names = Shown(skin);
        Assert.NotEmpty(names);

        foreach (var power in new[] { 0.05f, 0.6f, 1, 4.3f })
            run.Ball.GetComponent<BreakableBall>()!.CheckImpact(new Vector3(0, 7 + 3 * MathF.Min(power, 1), 0));
        run.Ball.GetComponent<BreakableBall>()!.CheckImpact(new Vector3(0, -20, 0));
        run.Host.Step(0.5f);
        run.Ball.GetComponent<BreakableBall>()!.ShatterBall(new Vector3(2, 20, 0));
        run.Host.Step(1);
        entity.Revive();
        run.Host.Step(0.1f);
        Assert.Equal(names, Shown(skin));
        Assert.Equal(run.Body.Position, skin.Transform.Position, (a, b) => (a - b).Length < 0.01f);
        Assert.Equal(BallRun.Radius, skin.Transform.LossyScale.x, 0.01f);

        entity.Kill();
        run.Host.Step(0.1f);
        entity.Revive();
        skin.Detach();
        EngineObject.DestroyLater(skin.SceneObject);
        run.Host.Step(5);
        Assert.Equal(before, SceneManager.FindAll<Transform>(includeInactive: true).Count);
        Assert.Empty(heard.Errors);
    }

    [Theory]
    [MemberData(nameof(All))]
    public void A_marble_at_rest_does_not_become_part_of_the_level(string path)
    {
        var skin = TemplateRegistry.Create(path).GetComponent<Skin>()!;
        skin.Attach(run.Ball.GetComponent<GameEntity>()!);
        Assert.All(skin.Parts.SelectMany(part => part.GetComponentsInChildren<MeshRenderer>()), part => Assert.True(part.KeepsMoving));
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_marble_that_comes_back_draws_no_rainbow_from_where_it_was(bool byTeleport)
    {
        var entity = run.Ball.GetComponent<GameEntity>()!;
        entity.Skin = TemplateRegistry.Create("Entities/Actor/Skins/Rainbow").GetComponent<Skin>()!;
        entity.Skin.Attach(entity);
        run.Body.Position = new Vector3(0, -200, 0);
        run.Host.Step(0.1f);
        if (byTeleport) run.Ball.SceneObject.AddComponent<Journey>().Ride(new SceneObject("Exit").Transform, 0.1f, () => { });
        else entity.Revive(new ReturnPoint(Vector3.Up, Vector3.Down));
        run.Host.Step(0.2f);
        Assert.True(run.Ball.SceneObject.Active);
        Assert.InRange(entity.Skin.GetComponentInChildren<TrailRenderer>()!.Bounds.Size.y, 0, 3);
    }

    /// <summary>The marble is moved at the end of a wait. In each frame, waits end after the skins have followed their balls.</summary>
    [Theory]
    [InlineData("default", false)]
    [InlineData("HBall", false)]
    [InlineData("Christmas", true)]
    public void A_marble_that_comes_back_is_seen_nowhere_else_first(string name, bool teleported)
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
        Assert.True(run.Host.StepUntil(() => run.Ball.Transform.Position == position, 1));
        Assert.Equal(position, skin.Transform.Position);
        foreach (var hat in SceneManager.FindAll<FloppyHat>()) Assert.Equal((5, 0), (hat.Transform.Position.x, hat.Transform.Position.z));
    }

    private static string[] Shown(Skin skin) =>
        [.. skin.GetComponentsInChildren<Renderer>().Where(renderer => renderer.Enabled).Select(renderer => renderer.Name)];

    [Fact]
    public void Everybody_rolls_in_a_colour_of_their_own()
    {
        var marbles = Player.Defaults.Select(player =>
        {
            var entity = BallRun.AddBall(new Vector3((int)player.Slot * 2, 1, 0)).GetComponent<GameEntity>()!;
            entity.Owner = player;
            var skin = TemplateRegistry.Create("Entities/Actor/Skins/default").GetComponent<Skin>()!;
            skin.Attach(entity);
            run.Host.Step();
            return skin.GetComponentInChildren<MarbleRenderer>()!;
        }).ToList();
        Assert.Equal(Style.Players, marbles.Select(marble => marble.Color), (a, b) => Math.Abs(a.r - b.r) + Math.Abs(a.g - b.g) < 0.01f);
        Assert.Equal(4, marbles.Select(marble => marble.Look).Distinct().Count());
    }
}
