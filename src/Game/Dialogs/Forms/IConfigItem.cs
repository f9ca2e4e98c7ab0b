namespace Rollendra.Game.Dialogs;

/// <summary>What a row of a generated form stands for, whatever its type.</summary>
public interface IConfigItem
{
    string Name { get; }

    /// <summary>A heading without a value.</summary>
    bool Expandable { get; }

    object? Value { get; set; }

    /// <summary>The options to choose from; empty when any value will do.</summary>
    IList<object?> Values { get; }

    OptionsControlType OptionsControl { get; }

    Range? MinMaxLimit { get; set; }

    Type? Type { get; }
}
