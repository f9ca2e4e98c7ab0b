namespace Rollendra.Game.Data;

/// <summary>Reads a stored text, but keeps changes in memory only. Used when command-line options override the settings.</summary>
public sealed class UnwrittenJsonLayer(JsonIoLayer layer) : JsonIoLayer
{
    private string? changed;

    public string? Read() => changed ?? layer.Read();

    public void Write(string json) => changed = json;

    public void Delete() => changed = "";

    public void BackUp() { }
}
