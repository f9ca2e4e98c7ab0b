/*
 * Keeps text values in memory and stores them as one JSON object. Lookups and changes go through
 * Values(), which loads the file when its path differs from the last one loaded. Changes reach the
 * disk only in Save(), so unsaved ones are lost when the data folder changes.
 */
using Newtonsoft.Json;

namespace Rollendra.Engine.App;

/// <summary>Simple key-value store in a JSON file. Only migrations read it, for data that old versions have left there.</summary>
public static class PlatformStore
{
    private static string? loadedFrom;
    private static Dictionary<string, string> values = [];
    private static bool isUnreadable;

    private static string FileName => Path.Combine(Application.DataFolder, "platform.json");

    public static bool Has(string key) => Values().ContainsKey(key);

    public static string GetText(string key, string otherwise = "") => Values().GetValueOrDefault(key, otherwise);

    /// <summary>
    /// Falls back for a missing key and also for text that doesn't parse, such as "abc".
    /// </summary>
    public static float GetNumber(string key, float otherwise = 0) =>
        Values().TryGetValue(key, out var text) && float.TryParse(text, System.Globalization.CultureInfo.InvariantCulture, out var number)
            ? number
            : otherwise;

    public static void Set(string key, string value) => Values()[key] = value;

    public static void Set(string key, float value) => Values()[key] = value.ToString(System.Globalization.CultureInfo.InvariantCulture);

    public static void Delete(string key) => Values().Remove(key);

    public static void DeleteAll() => Values().Clear();

    public static void Save()
    {
        // Must come before the check of isUnreadable, because Values() may load the file here and
        // set the flag.
        var text = JsonConvert.SerializeObject(Values(), Formatting.Indented);
        if (isUnreadable) SafeFile.SetAside(FileName);
        isUnreadable = false;
        SafeFile.Write(FileName, text);
    }

    /// <summary>Returns all values. Reads the file at the first call, and again when the data folder has changed.</summary>
    private static Dictionary<string, string> Values()
    {
        if (loadedFrom == FileName) return values;
        var text = File.Exists(FileName) ? SafeFile.ReadText(FileName) : "";
        // Set before parsing, so that a broken file is logged once and not at each access.
        loadedFrom = FileName;
        values = [];
        isUnreadable = false;
        try
        {
            // Empty text, as for a missing file, gives null and so an empty store.
            values = JsonConvert.DeserializeObject<Dictionary<string, string>>(text) ?? [];
        }
        catch (JsonException error)
        {
            EngineLog.Exception(error);
            isUnreadable = true;
        }

        return values;
    }
}
