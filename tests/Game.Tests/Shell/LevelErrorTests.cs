/*
 * Checks that a player can read what went wrong in a level from its pause menu. Each case adds one
 * faulty block to a small level, either of an unknown kind or with a script that never ends, and
 * then opens the list of errors and returns to the race.
 */
using Rollendra.Engine.Input;
using Rollendra.Game.Core;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Race;
using Rollendra.Game.Tests.Scripting;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

public sealed class LevelErrorTests
{
    /// <summary>
    /// The condition is a constant True, so the loop ends only when the game stops it.
    /// </summary>
    private const string Endless = "u:update yes:bool=True w:while yes.value>w.condition u>w";

    [Theory]
    [InlineData("Nonsense", null, "Nonsense")]
    [InlineData("Block", "\"scriptgraph_0_graph\":\"Endless\"", "was stopped")]
    public void What_went_wrong_in_a_level_is_listed_behind_its_pause(string block, string? attribute, string words)
    {
        LoggedErrors.Expect(words);
        using var data = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish, new Yard.Thing(block, "5,0,5", "1,1,1", attribute))
            .WithFiles("Campaigns/Mine/Yard/scripts/Endless.json=" + ScriptNotation.ToFileContent(Endless));
        using var run = new LevelRun(data.Path, Yard.Level);
        var user = new User(run.Host);

        user.Press(KeyCode.Escape);
        user.Click("ERRORS");
        Assert.Contains(user.Texts, text => text.Contains(words, StringComparison.OrdinalIgnoreCase));
        // The list takes the place of the menu, so one has to go back before resuming.
        Assert.False(user.Sees("RESUME"));

        user.Click(GoogleIcons.arrow_back);
        user.Click("RESUME");
    }
}
