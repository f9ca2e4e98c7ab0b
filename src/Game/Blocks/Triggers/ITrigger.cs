namespace Rollendra.Game.Blocks;

/// <summary>An event of a block, to which inputs of other blocks can be connected.</summary>
public interface ITrigger
{
    /// <summary>Levels store this name together with the fragment's class.</summary>
    string Name { get; }

    /// <summary>null for a trigger that belongs to no block and never fires.</summary>
    BlockFragment? Component { get; }

    /// <summary>Setting it fires the trigger.</summary>
    object? Value { get; set; }

    event Action<object?> OnObjectValueChanged;
}
