/*
 * Carries a form row's value through getter and setter delegates, so typed callers and the untyped
 * IConfigItem view both reach the source, with no copy kept here.
 */
namespace Rollendra.Game.Dialogs;

/// <summary>Gives a row of a generated form access to a value.</summary>
public sealed class ConfigItem<T> : IConfigItem
{
    /// <summary>Creates a heading, which has no value.</summary>
    public ConfigItem(string name)
    {
        Name = name;
        Expandable = true;
    }

    public ConfigItem(string name, Type type, Action<T> setter, Func<T> getter, List<T> options, OptionsControlType optionsControl)
    {
        Name = name;
        Type = type;
        Setter = setter;
        Getter = getter;
        Options = options;
        OptionsControl = optionsControl;
    }

    public string Name { get; }

    public bool Expandable { get; }

    public Type? Type { get; }

    public Action<T>? Setter { get; }

    public Func<T>? Getter { get; }

    public List<T> Options { get; } = [];

    public OptionsControlType OptionsControl { get; }

    public Range? MinMaxLimit { get; set; }

    /// <summary>
    /// Check Expandable first: a heading has no delegates, so access throws.
    /// </summary>
    public T Value
    {
        get => Getter!();
        set => Setter!(value);
    }

    /// <summary>
    /// Builds a new list per read, so changing the result leaves Options untouched.
    /// </summary>
    public IList<object?> Values => [.. Options.Cast<object?>()];

    object? IConfigItem.Value
    {
        get => Value;
        // Null becomes the default, 0 for int. Unboxing doesn't convert: a boxed int throws if T
        // is float.
        set => Value = value is null ? default! : (T)value;
    }
}
