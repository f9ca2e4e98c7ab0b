using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

/// <summary>Four marbles meet a level's objects while they die, give up and see those objects vanish, in any order.</summary>
public sealed class MishapTests : IDisposable
{
    private const int Rounds = 4;

    private static readonly KeyCode[] givingUp = [KeyCode.RightControl, KeyCode.Q, KeyCode.U, KeyCode.Numpad7];

    private readonly TemporaryFolder temp = new TemporaryFolder().WithShowcase();

    public void Dispose() => temp.Dispose();

    [Theory]
    [InlineData("Catapult", "Catapult")]
    [InlineData("Vacuum", "Vacuum")]
    [InlineData("Teleport", "Teleport")]
    [InlineData("Skins", "SkinShop")]
    [InlineData("Knives", "Knife")]
    [InlineData("Maces", "Mace")]
    [InlineData("Saw Blade", "SawBlade")]
    [InlineData("Slime", "Slime")]
    public void No_marble_is_left_stuck_or_invisible(string level, string id)
    {
        using var run = new LevelRun(temp.Path, "Showcase/" + level, "--players", "4");
        var user = new User(run.Host);
        var random = new Random(1);
        var balls = run.Race.Players;
        var things = SceneManager.FindAll<Block>().Where(block => block.ID == id).ToList();
        var wardrobe = Context.Instance.SkinManager;
        var skins = wardrobe.Skins;
        foreach (var finish in SceneManager.FindAll<Block>().Where(block => block.ID == "Finish")) finish.SceneObject.Active = false;

        for (var round = 0; round < Rounds; round++)
        {
            foreach (var (i, ball) in balls.Index()) wardrobe.SetSkinUnchecked(ball, skins[(4 * round + i) % skins.Count].Name);
            var looks = Settle(run, things);
            for (var turn = 0; turn < 40; turn++)
            {
                var who = random.Next(balls.Count);
                var thing = things[random.Next(things.Count)];
                switch (random.Next(10))
                {
                    case < 5 when balls[who].Running: balls[who].Transform.Position = thing.Transform.Position + Vector3.Up * 0.45f; break;
                    case 5 or 6: user.Press(givingUp[who]); break;
                    case 7 when balls[who].Alive: balls[who].Kill(); break;
                    case 8 when balls[who].Alive: balls[who].GetComponent<BreakableBall>()!.ShatterBall(Vector3.Up); break;
                    case 9: Blink(thing.SceneObject, run); break;
                }

                run.Host.Step(random.NextSingle() * 0.4f);
            }

            Assert.Equal(looks, Settle(run, things));
        }
    }

    /// <returns>The state of the marbles after a few seconds without the level's objects.</returns>
    private static string Settle(LevelRun run, List<Block> things)
    {
        things.ForEach(thing => thing.SceneObject.Active = false);
        run.Host.Step(6);
        Assert.True(run.Host.StepUntil(() => run.Race.Players.TrueForAll(ball => ball.Alive), 10));
        run.Host.Step();
        things.ForEach(thing => thing.SceneObject.Active = true);
        return string.Join('\n', run.Race.Players.Select(Look));
    }

    private static void Blink(SceneObject thing, LevelRun run)
    {
        thing.Active = false;
        run.Host.Step(0.1f);
        thing.Active = true;
    }

    private static string Look(GameEntity ball)
    {
        var body = ball.GetComponent<Rigidbody>()!;
        var skin = ball.Skin!;
        var shown = skin.GetComponentsInChildren<MeshRenderer>().Count(part => part.Running && part.SharedMaterial!.Color.a > 0.1f);
        var near = skin.Transform.Position.Distance(ball.Transform.Position) < 1;
        return $"{skin.Name} runs {ball.Running}, steers {ball.Controllable}, held {body.IsKinematic}, solid {body.DetectCollisions}, "
            + $"near {near}, follows {skin.InSync}, parts {shown}, large {skin.Transform.LocalScale.y > 0.2f}";
    }
}
