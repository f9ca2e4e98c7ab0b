using Rollendra.Game.Scripting;

namespace Rollendra.Game.Blocks;

/// <summary>The visual scripts of a level or block by name. They are loaded on first use.</summary>
public sealed class ScriptProvider(ILogger logger, ResourceStorage<Script> storage)
{
    private Dictionary<string, Script>? scripts;
    private CaseInsensitiveDictionary<Script> scriptsInAnyCase = [];

    public Dictionary<string, Script> Scripts => scripts ??= ReadAll();

    /// <summary>Clears the cache, so that the files are read again on next use.</summary>
    public void Load() => scripts = null;

    /// <summary>Finds a script by name. Ignores case if there is no exact match.</summary>
    public Script? Find(string name) => Scripts.GetValueOrDefault(name) ?? scriptsInAnyCase.GetValueOrDefault(name);

    /// <summary>Reads all scripts. They stay in memory until another level opens.</summary>
    private Dictionary<string, Script> ReadAll()
    {
        LevelMemory.RegisterCache(this, clear: Load);
        scriptsInAnyCase = [];
        var found = new Dictionary<string, Script>();
        foreach (var (script, name) in storage.ReadAllWithNames())
        {
            if (script is null)
            {
                logger.LogError($"Cannot load script [{name}]");
                continue;
            }

            script.Name = name;
            found[name] = scriptsInAnyCase[name] = script;
        }

        return found;
    }
}
