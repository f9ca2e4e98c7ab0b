namespace Rollendra.Game.Blocks;

/// <summary>Something that has resources of its own: materials, textures, scripts and sounds.</summary>
public interface IResourceProvider
{
    ResourceManager? ResourceManager { get; }
}
