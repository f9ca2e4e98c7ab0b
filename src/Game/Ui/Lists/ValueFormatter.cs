namespace Rollendra.Game.Ui;

/// <summary>Draws a part of a row or a picker's face for the value that it stands for.</summary>
public abstract class ValueFormatter : Component
{
    public virtual void OnValueChanged(object? value) { }

    /// <summary>Tells all formatters on and below an element, also those that sleep.</summary>
    public static void Apply(Component element, object? value)
    {
        foreach (var formatter in element.GetComponentsInChildren<ValueFormatter>(includeInactive: true)) formatter.OnValueChanged(value);
    }
}
