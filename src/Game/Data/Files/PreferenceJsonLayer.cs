/*
 * Keeps one JSON text under the key PrefName and calls PlatformStore.Save after each write or
 * backup.
 */
namespace Rollendra.Game.Data;

/// <summary>Stores a JSON text in the platform's preferences.</summary>
public sealed class PreferenceJsonLayer : Component, JsonIoLayer
{
    [field: Stored] public string PrefName { get; set; } = "";

    public string? Read() => PlatformStore.GetText(PrefName);

    public void Write(string json)
    {
        PlatformStore.Set(PrefName, json);
        PlatformStore.Save();
    }

    public void Delete() => PlatformStore.Delete(PrefName);

    /// <summary>
    /// Copies the text and leaves the original key in place; a second backup replaces the first.
    /// </summary>
    public void BackUp()
    {
        PlatformStore.Set(PrefName + ".unreadable", PlatformStore.GetText(PrefName));
        PlatformStore.Save();
    }
}
