namespace Rollendra.Game.Data;

/// <summary>A place that stores one JSON text, such as a file.</summary>
public interface JsonIoLayer
{
    /// <summary>Null if the text can't be decrypted, because it comes from another device or was changed.</summary>
    string? Read();

    void Write(string json);

    void Delete();

    /// <summary>Keeps a text that can't be used under another name, so that the next <see cref="Write"/> doesn't replace it.</summary>
    void SetAside();
}
