/*
 * Checks that a block setting read from level data is written back unchanged, both by the block
 * itself and by a copy made in the editor. Each case builds a level with a single block and a
 * single attribute, copies the block and then saves the two.
 */
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Tests.Blocks;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class StoredSettingsTests
{
    [Theory]
    [InlineData("RoundBumper", "bumper_0_forcemultiplier", "1.5")]
    [InlineData("CornerBumper", "bumper_0_maximumforce", "19")]
    [InlineData("BlockBumper", "bumper_0_minimumforce", "4")]
    [InlineData("ProceduralBumper", "proceduralbumper_0_caps", "Start")]
    [InlineData("Catapult", "catapult_0_uvangle", "30")]
    [InlineData("BowlingBall", "bowlingball_0_fallingsound", "False")]
    [InlineData("SawBlade", "sawblade_0_attackspeed", "7")]
    [InlineData("ConeEnemy", "cone_0_hideradius", "1")]
    public void A_setting_survives_editing_and_copying(string id, string key, string value)
    {
        using var level = new TestLevel();
        level.WithBlocks($$""" "GUID": "a", "ID": "{{id}}", "Attributes": { "{{key}}": "{{value}}" } """).Build(forEditor: true);
        var copy = Copies.Make(level.Find("a"));

        Assert.Empty(level.Messages);
        Assert.All(new[] { level.Find("a"), copy }, block =>
        {
            // A new dictionary for each block, so that the value saved by the first can't hide one
            // that the copy has lost.
            var written = new Dictionary<string, string>();
            new LevelSerializer().Save(block.GetComponent<Block>()!, written);
            Assert.Equal(value, written[key]);
        });
    }
}
