namespace Rollendra.Game.Data;

/// <summary>Reads and writes one JSON text, for example in a file.</summary>
public interface JsonIoLayer
{
    /// <summary>Returns null if the text can't be decrypted, because it comes from another device or was modified.</summary>
    string? Read();

    void Write(string json);

    void Delete();

    /// <summary>Backs up an unreadable text before the next <see cref="Write"/>. A file is renamed, not copied.</summary>
    void BackUp();
}
