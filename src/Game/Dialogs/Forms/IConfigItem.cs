namespace Rollendra.Game.Dialogs;

/// <summary>A row of a generated form, whatever the type of its value.</summary>
public interface IConfigItem
{
    string Name { get; }

    /// <summary>Whether the row is only a heading, without a value.</summary>
    bool Expandable { get; }

    object? Value { get; set; }

    /// <summary>The options to choose from; empty when any value will do.</summary>
    IList<object?> Values { get; }

    OptionsControlType OptionsControl { get; }

    Range? MinMaxLimit { get; set; }

    Type? Type { get; }
}
