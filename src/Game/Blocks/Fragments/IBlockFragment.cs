namespace Rollendra.Game.Blocks;

/// <summary>A part of a block's behaviour that has attributes to edit and store, triggers to connect and actions to press.</summary>
public interface IBlockFragment
{
    /// <summary>Whether the inspector lists it.</summary>
    bool Show { get; }

    /// <summary>The first part of its keys in stored levels.</summary>
    string? Name { get; }
    string? ShowName { get; }
    IEnumerable<IBlockAttribute> Attributes { get; }
    IEnumerable<ITrigger> Triggers { get; }
    IEnumerable<BlockAction> Actions { get; }

    string? Save(IBlockAttribute attribute);

    /// <summary>Writes all stored attributes into those of the block; returns the keys.</summary>
    HashSet<string> Save(Dictionary<string, string> attributes);

    /// <summary>Reads its attributes from those of the block; returns the keys that were there.</summary>
    HashSet<string> Load(Dictionary<string, string> attributes);

    /// <summary>Reads a text without writing it into the attribute.</summary>
    object? Load(IBlockAttribute attribute, string value, object? original);

    void Setup(MaterialProvider? materialManager, ScriptProvider? scriptProvider, BlockGuidManager? guidManager, ILogger? logger);
}
