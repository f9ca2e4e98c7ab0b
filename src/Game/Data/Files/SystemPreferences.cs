/*
 * Forwards to PlatformStore and holds no state itself, so all instances work on the same values.
 */
namespace Rollendra.Game.Data;

/// <summary>The platform's own preferences, in which old versions of the game stored their data.</summary>
public sealed class SystemPreferences : IPreferences
{
    /// <summary>
    /// Null is stored as empty text, so the key then exists and GetString no longer returns its
    /// default.
    /// </summary>
    public void SetString(string key, string? value) => PlatformStore.Set(key, value ?? "");

    /// <summary>
    /// GetText takes no default here, so a missing key is detected first.
    /// </summary>
    public string? GetString(string key, string? defaultValue) => HasKey(key) ? PlatformStore.GetText(key) : defaultValue;

    public void SetFloat(string key, float value) => PlatformStore.Set(key, value);

    public float GetFloat(string key, float defaultValue) => PlatformStore.GetNumber(key, defaultValue);

    public bool HasKey(string key) => PlatformStore.Has(key);

    public void DeleteKey(string key) => PlatformStore.Delete(key);

    public void DeleteAll() => PlatformStore.DeleteAll();

    public void Save() => PlatformStore.Save();
}
