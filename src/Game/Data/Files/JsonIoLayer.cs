namespace Rollendra.Game.Data;

/// <summary>The one place where a stored JSON text lives.</summary>
public interface JsonIoLayer
{
    /// <summary>Null when the text isn't meant for this device or was changed by others.</summary>
    string? Read();

    void Write(string json);

    void Delete();

    /// <summary>Keeps a text that can't be used under another name, so that the next one doesn't take its place.</summary>
    void SetAside();
}
