namespace Rollendra.Game.Data;

/// <summary>Encrypts a JSON text that another layer stores.</summary>
/// <param name="key">The password. With the device's id, only the game on this device can read the text.</param>
public sealed class EncryptJsonIoLayer(JsonIoLayer layer, string key) : JsonIoLayer
{
    public string? Read() => layer.Read() is { } text ? AESGCM.SimpleDecryptWithPassword(text, key) : null;

    public void Write(string json) => layer.Write(AESGCM.SimpleEncryptWithPassword(json, key));

    public void Delete() => layer.Delete();

    public void BackUp() => layer.BackUp();
}
