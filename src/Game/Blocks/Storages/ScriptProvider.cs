using Rollendra.Game.Scripting;

namespace Rollendra.Game.Blocks;

/// <summary>The visual scripts of a level or block by their names. They are read when somebody asks for them.</summary>
public sealed class ScriptProvider(ILogger logger, ResourceStorage<Script> storage)
{
    private Dictionary<string, Script>? scripts;
    private CaseInsensitiveDictionary<Script> scriptsInAnyCase = [];

    public Dictionary<string, Script> Scripts => scripts ??= ReadAll();

    /// <summary>Forgets the scripts, so that their files are read again when somebody next asks for them.</summary>
    public void Load() => scripts = null;

    /// <summary>The script of that name. If none matches exactly, upper and lower case don't matter.</summary>
    public Script? Find(string name) => Scripts.GetValueOrDefault(name) ?? scriptsInAnyCase.GetValueOrDefault(name);

    /// <summary>Reads all scripts by their names. Those that can't be read are logged and left out.</summary>
    private Dictionary<string, Script> ReadAll()
    {
        LevelMemory.RegisterCache(this, Load);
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
