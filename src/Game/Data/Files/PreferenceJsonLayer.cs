namespace Rollendra.Game.Data;

/// <summary>A JSON text under a key of the platform's preferences.</summary>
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

    public void SetAside()
    {
        PlatformStore.Set(PrefName + ".unreadable", PlatformStore.GetText(PrefName));
        PlatformStore.Save();
    }
}
