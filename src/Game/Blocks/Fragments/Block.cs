using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>Describes a template or a placed block. Only the block's root object has this component.</summary>
public sealed class Block : Component
{
    /// <summary>The id of the template without any parts of its own, which only serves as a container for other blocks.</summary>
    public const string ContainerTemplate = "Container";

    [Stored] private string? id;

    /// <summary>The name in the palette, if it isn't the id.</summary>
    public string? Alias;

    /// <summary>Only available to developers of the game.</summary>
    public bool DevOnly;
    public int Priority;
    public bool Favorite;
    public bool Hidden;

    /// <summary>Whether this is the root of a placed group.</summary>
    public bool Group;
    public string? Category;
    public LevelType AvailableLevelTypes = LevelType.Race | LevelType.Arena | LevelType.Sandbox;

    /// <summary>The id of the template or group; null for a plain container.</summary>
    public string? ID
    {
        get => id;
        set => id = string.IsNullOrEmpty(value) ? null : value;
    }

    /// <summary>Whether authors can put blocks into the object and edit them there. Other blocks are edited as a whole.</summary>
    public static bool IsContainer(SceneObject item) =>
        item.GetComponent<Block>() is null or { ID: null } or { ID: ContainerTemplate, Group: false };
}
