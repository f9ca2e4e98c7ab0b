namespace Rollendra.Game.Data;

/// <summary>A read-only JSON text that is stored in a scene.</summary>
public sealed class EditorJsonLayer : Component, JsonIoLayer
{
    public string Asset = "";

    public string? Read() => Asset;

    public void Write(string json) => throw Refused();

    public void Delete() => throw Refused();

    /// <summary>Does nothing, because the text can't be overwritten.</summary>
    public void BackUp() { }

    private static InvalidOperationException Refused() => new("You do not have permission to modify this file.");
}
