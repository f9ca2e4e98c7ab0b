/*
 * Plays showcase levels with four marbles and disturbs them at random, to find states from which a
 * marble doesn't recover. Each round gives out new skins, records how the settled marbles look and
 * behave, runs 40 mishaps and compares the description afterwards. LetSettleAndDescribe makes the
 * two comparable by removing the tested objects until the marbles are alive again. The description
 * is text, so a failed comparison shows which property of which marble has changed.
 */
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

/// <summary>Four marbles meet a level's objects while they die, return to checkpoints and see those objects vanish, in any order.</summary>
public sealed class MishapTests : IDisposable
{
    private const int Rounds = 4;

    /// <summary>
    /// In the order of the players, because the index of a marble also selects its key.
    /// </summary>
    private static readonly KeyCode[] returnKeys = [KeyCode.RightControl, KeyCode.Q, KeyCode.U, KeyCode.Numpad7];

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
        // The fixed seed repeats the same choices in each run, so a failure can be reproduced.
        var random = new Random(1);
        var balls = run.Race.Players;
        var blocks = SceneManager.FindAll<Block>().Where(block => block.ID == id).ToList();
        var wardrobe = Context.Instance.SkinManager;
        var skins = wardrobe.Skins;
        // Without finishes no marble can complete the level in the middle of the mishaps.
        foreach (var finish in SceneManager.FindAll<Block>().Where(block => block.ID == "Finish")) finish.SceneObject.Active = false;

        for (var round = 0; round < Rounds; round++)
        {
            // Hands out the next four skins in each round and starts over at the end of the list.
            // In round 1, player 2 gets skin 6 if there are that many.
            foreach (var (i, ball) in balls.Index()) wardrobe.SetSkinUnchecked(ball, skins[(4 * round + i) % skins.Count].Name);
            var expectedState = LetSettleAndDescribe(run, blocks);
            for (var mishap = 0; mishap < 40; mishap++)
            {
                var playerIndex = random.Next(balls.Count);
                var ball = balls[playerIndex];
                var block = blocks[random.Next(blocks.Count)];

                // Half of the time, the marble is put onto an object.
                switch (random.Next(10))
                {
                    // A case whose condition isn't met does nothing, so a dead marble is neither
                    // moved nor killed again; only time passes.
                    case < 5 when ball.Running: ball.Transform.Position = block.Transform.Position + Vector3.Up * 0.45f; break;
                    case 5 or 6: user.Press(returnKeys[playerIndex]); break;
                    case 7 when ball.Alive: ball.Kill(); break;
                    case 8 when ball.Alive: ball.GetComponent<BreakableBall>()!.ShatterBall(Vector3.Up); break;
                    case 9: HideBriefly(block.SceneObject, run); break;
                }

                // At most 0.4 seconds, so the next mishap often comes before the marble has
                // recovered from the last one.
                run.Host.Step(random.NextSingle() * 0.4f);
            }

            Assert.Equal(expectedState, LetSettleAndDescribe(run, blocks));
        }
    }

    /// <returns>The state of the marbles after a few seconds without the level's objects, which could catch them again.</returns>
    private static string LetSettleAndDescribe(LevelRun run, List<Block> blocks)
    {
        blocks.ForEach(block => block.SceneObject.Active = false);
        run.Host.Step(6);
        // Fails here if a marble doesn't return at all, before the descriptions are compared.
        Assert.True(run.Host.StepUntil(() => run.Race.Players.TrueForAll(ball => ball.Alive), 10));
        run.Host.Step();
        // The objects come back before the marbles are described, but no step runs in between, so
        // they can't affect the result.
        blocks.ForEach(block => block.SceneObject.Active = true);
        return string.Join('\n', run.Race.Players.Select(Describe));
    }

    private static void HideBriefly(SceneObject item, LevelRun run)
    {
        item.Active = false;
        // The level runs on while the object is gone, so a marble that it holds has to cope with
        // the loss.
        run.Host.Step(0.1f);
        item.Active = true;
    }

    private static string Describe(GameEntity ball)
    {
        var body = ball.GetComponent<Rigidbody>()!;
        var skin = ball.Skin!;
        // A part that is switched off or almost transparent doesn't count, so a skin that stays
        // faded out is noticed.
        var visibleParts = skin.GetComponentsInChildren<MeshRenderer>().Count(part => part.Running && part.SharedMaterial!.Color.a > 0.1f);
        var isNear = skin.Transform.Position.Distance(ball.Transform.Position) < 1;
        // Limits such as "near" and "large" are used instead of exact numbers, which would differ
        // after each return.
        return $"{skin.Name} runs {ball.Running}, steers {ball.Controllable}, held {body.IsKinematic}, solid {body.DetectCollisions}, "
            + $"near {isNear}, follows {skin.InSync}, parts {visibleParts}, large {skin.Transform.LocalScale.y > 0.2f}";
    }
}
