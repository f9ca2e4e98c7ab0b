namespace Rollendra.Game.Ui;

/// <summary>Added to an element of a row or picker, such as a label, to make it show the row's or picker's value.</summary>
public abstract class ValueFormatter : Component
{
    public virtual void OnValueChanged(object? value) { }

    /// <summary>Passes the value to all formatters of an element and its children, including inactive ones.</summary>
    public static void Apply(Component element, object? value)
    {
        foreach (var formatter in element.GetComponentsInChildren<ValueFormatter>(includeInactive: true)) formatter.OnValueChanged(value);
    }
}
