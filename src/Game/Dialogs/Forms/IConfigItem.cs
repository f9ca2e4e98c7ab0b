namespace Rollendra.Game.Dialogs;

/// <summary>The content of a row in a generated form: a value of any type, or a heading.</summary>
public interface IConfigItem
{
    string Name { get; }

    /// <summary>Whether this is the heading of a group of rows. Headings have no value.</summary>
    bool Expandable { get; }

    object? Value { get; set; }

    /// <summary>The values that can be chosen. Empty if any value can be entered.</summary>
    IList<object?> Values { get; }

    OptionsControlType OptionsControl { get; }

    Range? MinMaxLimit { get; set; }

    Type? Type { get; }
}
