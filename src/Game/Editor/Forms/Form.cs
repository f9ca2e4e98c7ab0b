using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a record in fields and makes a new one of them when it is asked. The record that it was given stays as it is.</summary>
public abstract class Form<T> : Component, IUiBinding<T>
{
    /// <summary>A form is read when its dialog is saved; it reports nothing before.</summary>
    public event Action<T> OnValueChanged
    {
        add { }
        remove { }
    }

    public abstract T Value { get; set; }

    protected virtual int Width => 720;

    /// <summary>Answers the edited record, or none for "cancel". The form ends with its dialog.</summary>
    /// <param name="name">What the title calls the record.</param>
    public Task<T?> Ask(string name, T value)
    {
        Value = value;
        return DialogUiManager.Instance.SaveBuilderAsync(name, "save", "cancel", this, Width);
    }
}
