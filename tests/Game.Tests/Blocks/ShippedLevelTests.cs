/*
 * Builds each campaign level that comes with the game from its root block, with the same catalogue
 * of built-in blocks, and requires an empty log. Templates have to be registered first, since
 * blocks are made from them.
 */
using Rollendra.Engine.App;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Templates;
using Xunit;

namespace Rollendra.Game.Tests.Blocks;

public class ShippedLevelTests
{
    [Fact]
    public void Every_level_of_the_game_builds_without_a_complaint()
    {
        AllTemplates.Register();
        var storage = new CachedStorage(new JsonAssetStorage("Campaigns"));
        var levels = storage.Dirs("").SelectMany(storage.Dirs).ToList();
        // Without any levels the loop would check nothing and the test would pass.
        Assert.NotEmpty(levels);
        foreach (var path in levels)
        {
            // Each level gets its own host and log, so a message belongs to one level alone.
            using var host = new HeadlessHost();
            var log = new ScopeLogger();
            var level = storage.Read<Level>(path + "/level")!;
            level.ResourceManager = new ResourceManager(log, storage, path);
            var catalogue = new BlockProvider(log, level, new GlobalBlockSource(log, [("internal", new JsonAssetStorage("Blocks"))]));

            new LevelDeserializer(log).Deserialize(
                catalogue.Get(LevelBlockSource.RootId)!.Block!, catalogue, new BlockGuidManager(), level.ResourceManager);

            Assert.Empty(log.Logs);
        }
    }
}
