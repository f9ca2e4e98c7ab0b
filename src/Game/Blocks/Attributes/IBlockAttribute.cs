namespace Rollendra.Game.Blocks;

/// <summary>One named value of a block that authors edit and levels store, whatever its type.</summary>
public interface IBlockAttribute
{
    /// <summary>Shown, but neither edited nor stored.</summary>
    bool ReadOnly { get; }

    /// <summary>The attribute's name, which is also the last part of the key under which the value is stored.</summary>
    string Name { get; }
    AttributeModifier Modifier { get; }

    /// <summary>Setting a value of another type throws an InvalidCastException.</summary>
    object? Value { get; set; }

    /// <summary>Hints for the inspector: "min", "max" and "format".</summary>
    Dictionary<string, string> Params { get; }

    event Action<object?> OnObjectValueChanged;

    string? GetParam(string key);
}
