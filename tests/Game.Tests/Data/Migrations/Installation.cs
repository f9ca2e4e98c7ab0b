using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Rollendra.Engine.App;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;

namespace Rollendra.Game.Tests.Data.Migrations;

/// <summary>A data folder as some older version left it. Its JSON is given with single quotes.</summary>
internal sealed class Installation : IDisposable
{
    /// <summary>The text "picture" in Base64, the form in which old records stored images.</summary>
    public const string Picture = "'cGljdHVyZQ=='";

    public const string Brick = "{'Item':{'Name':'Brick','GUID':'b1','ID':'Block','Attributes':{'Transform_3_Scale':'2, 1, 2'}}}";
    public const string Wall = "{'Children':[" + Brick + "]}";
    public const string Groups = "{'root':{'Children':[{'Item':{'Name':'Placed','ID':'Wall','Group':true}}]},'Wall':" + Wall + "}";

    private readonly TemporaryFolder temp = new();
    private readonly string dataBefore = Application.DataFolder;

    public string Path => temp.Path;

    public string this[string path] => temp[path];

    /// <summary>Files are given as "path=content".</summary>
    public Installation With(params string[] files)
    {
        foreach (var parts in files.Select(file => file.Split('=', 2))) SafeFile.Write(temp[parts[0]], parts[1].Replace('\'', '"'));
        return this;
    }

    /// <summary>Writes the preferences that the platform stored for older versions, as "key=value".</summary>
    public Installation WithKeys(params string[] keys)
    {
        var store = keys.Select(key => key.Replace('\'', '"').Split('=', 2)).ToDictionary(parts => parts[0], parts => parts[1]);
        File.WriteAllText(temp["platform.json"], JsonConvert.SerializeObject(store));
        return this;
    }

    /// <summary>Migrates like a start of the program. Returns the logged errors, which don't make the test fail by themselves.</summary>
    public string[] Start(IFileSystem? fs = null)
    {
        Application.UseDataFolder(Path);
        var logger = new ScopeLogger();
        new Migrate(fs, new FilePreferences(temp["prefs.json"]), logger).Run();
        foreach (var log in logger.Logs) LoggedErrors.Allow(log.Message!);
        return [.. logger.Logs.Select(log => log.Message!)];
    }

    public string[] Files(string below = "") => temp.Files(below);

    public string[] Names(string below) => [.. Files(below).Select(file => file.Split('=')[0])];

    public string Text(string file) => File.ReadAllText(temp[file]).Replace('"', '\'');

    public JObject Json(string file) => JObject.Parse(File.ReadAllText(temp[file]));

    public T Read<T>(string file) => new JsonFileStorage(Path).Read<T>(file)!;

    public void Dispose()
    {
        Application.UseDataFolder(dataBefore);
        temp.Dispose();
    }
}
