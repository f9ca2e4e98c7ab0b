/*
 * Sets up a level on disk for a test: the constructor can copy an example, With and WithBlocks
 * write files, and Build turns the block tree into scene objects that Find then looks up by guid.
 * Files have to be written before Build. The log, the level and its resources are shared by the
 * calls, while the guids are replaced with each Build.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Templates;
using Rollendra.Game.Tests.Core;

namespace Rollendra.Game.Tests.Blocks;

/// <summary>A level in a folder of its own, and a game without a window to play it in.</summary>
public sealed class TestLevel : IDisposable
{
    private readonly TemporaryFolder folder = new();

    /// <summary>
    /// The property initializers run before this body, so the host already exists when the
    /// templates are registered. Without an example, the level's folder appears with the first call
    /// of With.
    /// </summary>
    public TestLevel(string? example = null)
    {
        AllTemplates.Register();
        if (example != null) Utils.CopyDirectory(Path.Combine(AppContext.BaseDirectory, "Levels", example), folder["Level"]);
        Level = new Level { ResourceManager = new ResourceManager(Log, new JsonFileStorage(folder.Path), "Level") };
    }

    public HeadlessHost Host { get; } = new();
    public ScopeLogger Log { get; } = new();
    public Level Level { get; }
    public ResourceManager Resources => Level.ResourceManager!;
    public BlockGuidManager Guids { get; private set; } = new();

    public IEnumerable<string?> Messages => Log.Logs.Select(log => log.Message);

    /// <summary>
    /// Creates missing subfolders, overwrites an existing file and returns this level, so that
    /// calls can be chained.
    /// </summary>
    public TestLevel With(string file, string content)
    {
        var path = folder["Level/" + file];
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, content);
        return this;
    }

    /// <summary>Writes the level's tree with these blocks, each given as the JSON members of its item.</summary>
    public TestLevel WithBlocks(params string[] items) =>
        With("block.json", $$"""{ "Children": [{{string.Join(", ", items.Select(item => $$"""{ "Item": { {{item}} } }"""))}}] }""");

    public string Read(string file) => File.ReadAllText(folder["Level/" + file]);

    public BlockProvider Catalogue(params (string Prefix, Storage Storage)[] global) => new(Log, Level, new GlobalBlockSource(Log, global));

    public SceneObject Build(bool forEditor = false)
    {
        var catalogue = Catalogue();
        // A guid can be given out only once per manager, so building the same blocks again needs a
        // new one.
        Guids = new BlockGuidManager();
        return new LevelDeserializer(Log).Deserialize(
            catalogue.Get(LevelBlockSource.RootId)!.Block!, catalogue, Guids, Resources, removeElementFragments: !forEditor);
    }

    public SceneObject Find(string guid) => Guids.GetGameObject(guid)!;

    public void Dispose()
    {
        Host.Dispose();
        folder.Dispose();
    }
}
