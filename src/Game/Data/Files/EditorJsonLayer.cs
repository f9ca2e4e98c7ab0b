namespace Rollendra.Game.Data;

/// <summary>A JSON text that a scene brings along and nobody can change.</summary>
public sealed class EditorJsonLayer : Component, JsonIoLayer
{
    public string Asset = "";

    public string? Read() => Asset;

    public void Write(string json) => throw Refused();

    public void Delete() => throw Refused();

    /// <summary>It can't be replaced, so it is safe where it is.</summary>
    public void SetAside() { }

    private static InvalidOperationException Refused() => new("You do not have permission to modify this file.");
}
