namespace Rollendra.Game.Data;

/// <summary>Keeps a JSON text encrypted in another layer, so that it can only be read and changed by the game on this device.</summary>
public sealed class EncryptJsonIoLayer(JsonIoLayer layer, string key) : JsonIoLayer
{
    public string? Read() => layer.Read() is { } text ? AESGCM.SimpleDecryptWithPassword(text, key) : null;

    public void Write(string json) => layer.Write(AESGCM.SimpleEncryptWithPassword(json, key));

    public void Delete() => layer.Delete();

    public void SetAside() => layer.SetAside();
}
