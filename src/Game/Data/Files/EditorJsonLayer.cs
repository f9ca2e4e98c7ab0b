namespace Rollendra.Game.Data;

/// <summary>A JSON text that is part of a scene and can't be changed.</summary>
public sealed class EditorJsonLayer : Component, JsonIoLayer
{
    public string Asset = "";

    public string? Read() => Asset;

    public void Write(string json) => throw Refused();

    public void Delete() => throw Refused();

    /// <summary>Nothing to do, since the text can't be overwritten.</summary>
    public void SetAside() { }

    private static InvalidOperationException Refused() => new("You do not have permission to modify this file.");
}
