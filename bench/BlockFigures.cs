/*
 * Times how long it takes to load a level and to copy a block tree, each in a temporary folder
 * that InFolder creates and deletes. MakeTree generates the blocks, which are stored before the
 * clock starts, and Time measures an action in seconds. Repeated runs are reduced to the fastest,
 * the one least disturbed by other work on the machine. The editor benchmark builds its levels
 * from MakeTree too.
 */
using System.Diagnostics;
using Rollendra.Engine.App;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Templates;

namespace Rollendra.Bench;

/// <summary>How long it takes to load and store blocks, in seconds.</summary>
internal static class BlockFigures
{
    /// <summary>
    /// Cold is the first load, which has to build all meshes and compile all methods. Warm is the fastest of five further loads.
    /// </summary>
    public static (double Cold, double Warm) LoadLevel(int blocks) => InFolder(storage =>
    {
        storage.Write("Level/block", MakeTree(blocks));
        storage.Write("Level/materials/FloorAlt", LevelMaterial.CreateStandard());
        AllTemplates.Register();
        // Tuple elements are evaluated from left to right, so the load named first is the cold
        // one.
        return (Load(storage), Enumerable.Range(0, 5).Min(_ => Load(storage)));
    });

    /// <summary>The time to read a tree of blocks and write it again.</summary>
    public static double StoreTree(int nodes) => InFolder(storage =>
    {
        storage.Write("tree", MakeTree(nodes));
        // Writing to another name leaves the source unchanged for all five runs. For 10,000 blocks
        // the tree really has 10,101 nodes, counting 100 containers and the root.
        return Enumerable.Range(0, 5).Min(_ => Time(() => storage.Write("copy", storage.Read<TreeNode<SerializedBlock>>("tree"))));
    });

    private static double Load(Storage storage)
    {
        using var host = new HeadlessHost();
        return Time(() =>
        {
            var log = new ScopeLogger();
            var level = new Level { ResourceManager = new ResourceManager(log, storage, "Level") };
            var catalogue = new BlockProvider(log, level, new GlobalBlockSource(log, []));
            var tree = catalogue.Get(LevelBlockSource.RootId)!.Block!;
            new LevelDeserializer(log).Deserialize(tree, catalogue, new BlockGuidManager(), level.ResourceManager);
            host.Step();
            // A load that logs anything is rejected, since skipped work would look like speed.
            if (log.Logs.Count > 0) throw new InvalidDataException(log.Logs[0].Message);
        });
    }

    /// <summary>Blocks of different sizes, in containers of 100 blocks each.</summary>
    public static TreeNode<SerializedBlock> MakeTree(int count)
    {
        var root = new TreeNode<SerializedBlock>(null);
        for (var i = 0; i < count; i++)
        {
            if (i % 100 == 0) root.AddChild(new SerializedBlock { Name = $"Part {i / 100}", GUID = $"ffff{i:x4}" });
            // Goes into the newest container, which the line above adds just in time for blocks 0,
            // 100, 200 and so on. Block 123 lands in Part 1 at 69,2,16.
            root.Children[^1].AddChild(new SerializedBlock(new Dictionary<string, string>
            {
                ["transform_0_position"] = $"{i % 50 * 3},{i / 50},{i % 7 * 4}",
                ["transform_0_rotation"] = "0,90,0",
                ["transform_0_scale"] = $"{1 + i * 0.01f:0.##},1,2.5",
                ["renderer_0_materials"] = "Floor=New Material",
                ["block_0_uv"] = "2,2",
                ["block_0_height"] = "1",
                ["block_0_rendersides"] = "Top|Bottom|Front|Back|Left|Right",
                ["block_0_slope"] = i % 4 == 0 ? "0.5" : "0",
            })
            { Name = $"Block {i}", GUID = $"{i:x8}", ID = "Block" });
        }

        return root;
    }

    private static double Time(Action action)
    {
        var watch = Stopwatch.StartNew();
        action();
        return watch.Elapsed.TotalSeconds;
    }

    /// <summary>
    /// The result has to be complete when measure returns, because the folder is deleted right
    /// afterwards; a lazy sequence would look for files that are gone.
    /// </summary>
    private static T InFolder<T>(Func<JsonFileStorage, T> measure)
    {
        var folder = Directory.CreateTempSubdirectory("rollendra");
        try
        {
            return measure(new JsonFileStorage(folder.FullName));
        }
        finally
        {
            folder.Delete(recursive: true);
        }
    }
}
