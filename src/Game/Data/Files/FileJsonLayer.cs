namespace Rollendra.Game.Data;

/// <summary>A JSON text in a file of its own.</summary>
public sealed class FileJsonLayer : JsonIoLayer
{
    /// <summary>The file's absolute path.</summary>
    public required string Path { get; set; }

    public bool Exists => File.Exists(Path);

    public string? Read() => SafeFile.ReadText(Path);

    public void Write(string json) => SafeFile.Write(Path, json);

    public void Delete() => File.Delete(Path);

    public void SetAside() => SafeFile.SetAside(Path);
}
