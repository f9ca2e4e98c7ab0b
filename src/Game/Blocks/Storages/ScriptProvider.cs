using Rollendra.Game.Scripting;

namespace Rollendra.Game.Blocks;

/// <summary>The visual scripts of a level or block by their names.</summary>
public sealed class ScriptProvider
{
    private readonly ILogger logger;
    private readonly ResourceStorage<Script> storage;

    public ScriptProvider(ILogger logger, ResourceStorage<Script> storage)
    {
        this.logger = logger;
        this.storage = storage;
        Load();
    }

    public Dictionary<string, Script> Scripts { get; } = [];

    /// <summary>Reads all files anew.</summary>
    public void Load()
    {
        Scripts.Clear();
        foreach (var (script, name) in storage.ReadAllWithNames())
        {
            if (script is null)
            {
                logger.LogError($"Cannot load script [{name}]");
                continue;
            }

            script.Name = name;
            Scripts[name] = script;
        }
    }
}
