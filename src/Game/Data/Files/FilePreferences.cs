/*
 * Keeps the preferences as strings in a dictionary, which the constructor fills from the file.
 * Setters and deletions change only this dictionary, so they are lost unless Save is called
 * afterwards.
 */
using System.Globalization;
using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>Preferences that are stored in a JSON file.</summary>
public sealed class FilePreferences : IPreferences
{
    private static FilePreferences? instance;

    private readonly string path;
    private readonly Dictionary<string, string?> storage;
    private bool unreadable;

    static FilePreferences() => Application.Ended += static () => instance = null;

    public FilePreferences(string path)
    {
        this.path = path;
        storage = Load();
    }

    /// <summary>The preferences in the data folder's file "prefs.json". Loaded at the first access.</summary>
    public static FilePreferences Instance
    {
        get
        {
            var file = Path.Combine(Application.DataFolder, "prefs.json");
            // Also true while there is no instance yet. If the data folder has changed, a new
            // object replaces the old one, without saving it.
            if (instance?.path != file) instance = new FilePreferences(file);
            return instance;
        }
    }

    public void SetString(string key, string? value) => storage[key] = value;

    /// <summary>
    /// A key stored with a null value returns null, not the default.
    /// </summary>
    public string? GetString(string key, string? defaultValue) => storage.GetValueOrDefault(key, defaultValue);

    /// <summary>
    /// The invariant culture keeps the text the same on every system: 1.5 is stored as "1.5", never
    /// "1,5".
    /// </summary>
    public void SetFloat(string key, float value) => storage[key] = value.ToString(CultureInfo.InvariantCulture);

    public float GetFloat(string key, float defaultValue) => GetString(key, null).ToFloat(defaultValue);

    public bool HasKey(string key) => storage.ContainsKey(key);

    public void DeleteKey(string key) => storage.Remove(key);

    public void DeleteAll() => storage.Clear();

    public void Save()
    {
        // The damaged file is set aside before it is overwritten. If that throws, the flag stays
        // set and the next Save tries again.
        if (unreadable) SafeFile.SetAside(path);
        unreadable = false;
        SafeFile.Write(path, JsonConvert.SerializeObject(storage, Formatting.Indented));
    }

    /// <summary>Returns an empty dictionary if the file is missing or damaged.</summary>
    private Dictionary<string, string?> Load()
    {
        try
        {
            // An empty text or a JSON null deserializes to null, which becomes an empty
            // dictionary. Other read errors, such as a locked file, leave the constructor as
            // exceptions.
            return JsonConvert.DeserializeObject<Dictionary<string, string?>>(SafeFile.ReadText(path)) ?? [];
        }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException)
        {
            EngineLog.Info(error.Message);
        }
        catch (JsonException error)
        {
            EngineLog.Exception(error);
            unreadable = true;
        }

        return [];
    }
}
