namespace Rollendra.Game.Data;

/// <summary>Stores a JSON text in a file.</summary>
public sealed class FileJsonLayer : JsonIoLayer
{
    /// <summary>The file's absolute path.</summary>
    public required string Path { get; set; }

    public bool Exists => File.Exists(Path);

    public string? Read() => SafeFile.ReadText(Path);

    public void Write(string json) => SafeFile.Write(Path, json);

    public void Delete() => File.Delete(Path);

    public void BackUp() => SafeFile.SetAside(Path);
}
