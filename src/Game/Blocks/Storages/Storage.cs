using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A root folder with levels, blocks and their resources.</summary>
public interface Storage
{
    T? Read<T>(string path);
    byte[] Read(string path);
    void Write<T>(string path, T content);
    void Delete(string path);
    void Move(string path, string to);

    /// <summary>The files directly in a folder, as paths relative to the root.</summary>
    List<string> Files(string path);
    List<string> Dirs(string path);
    bool Writeable { get; }

    /// <summary>The storage without its cache, for files that must be read again each time.</summary>
    Storage Direct => this;

    /// <summary>Whether the storage holds the user's own content.</summary>
    bool Custom { get; }
    string Root { get; }
    Texture2D? ReadTexture(string? path);
    void WriteTexture(string path, Texture2D texture);
    Task<AudioClip?> ReadAudioClip(string? path);
}
