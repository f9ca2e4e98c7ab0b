namespace Rollendra.Game.Blocks;

/// <summary>A part of a block's behaviour that has attributes to edit and store, triggers to connect and actions to press.</summary>
public interface IBlockFragment
{
    /// <summary>Whether the inspector lists it.</summary>
    bool Show { get; }

    /// <summary>The first part of the keys under which levels store its attributes.</summary>
    string? Name { get; }
    string? ShowName { get; }
    IEnumerable<IBlockAttribute> Attributes { get; }
    IEnumerable<ITrigger> Triggers { get; }
    IEnumerable<BlockAction> Actions { get; }

    string? Save(IBlockAttribute attribute);

    /// <summary>Writes the fragment's attributes to the block's stored attributes, and returns their keys.</summary>
    HashSet<string> Save(Dictionary<string, string> attributes);

    /// <summary>Loads the fragment's attributes from the block's stored attributes, and returns the keys that it found.</summary>
    HashSet<string> Load(Dictionary<string, string> attributes);

    /// <summary>Converts a stored text to a value for the attribute, without setting it.</summary>
    object? Load(IBlockAttribute attribute, string value, object? original);

    void Setup(MaterialProvider? materialManager, ScriptProvider? scriptProvider, BlockGuidManager? guidManager, ILogger? logger);
}
