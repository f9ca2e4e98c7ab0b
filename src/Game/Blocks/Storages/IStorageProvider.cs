namespace Rollendra.Game.Blocks;

/// <summary>Something that has its own folder in a storage.</summary>
public interface IStorageProvider
{
    string? RelativePath { get; }
    string? Path { get; }
    Storage? Storage { get; }
}
