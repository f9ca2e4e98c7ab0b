namespace Rollendra.Game.Blocks;

/// <summary>Something that lives in a folder of a storage.</summary>
public interface IStorageProvider
{
    string? RelativePath { get; }
    string? Path { get; }
    Storage? Storage { get; }
}
