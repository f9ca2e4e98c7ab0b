namespace Rollendra.Game.Data;

/// <summary>Reads a stored text but keeps all changes in memory, for runs that only try something out.</summary>
public sealed class UnwrittenJsonLayer(JsonIoLayer layer) : JsonIoLayer
{
    private string? changed;

    public string? Read() => changed ?? layer.Read();

    public void Write(string json) => changed = json;

    public void Delete() => changed = "";

    public void SetAside() { }
}
