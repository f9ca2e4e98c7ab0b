using Newtonsoft.Json;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a record in fields. Reading the value makes a new record from the fields; the original isn't changed.</summary>
public abstract class Form<T> : Component, IUiBinding<T>, IForm
{
    /// <summary>The contents with which the form was opened; null for a form that is only a part of another.</summary>
    private string? originalContents;

    /// <summary>Never raised, because a form is only read when its dialog is saved.</summary>
    public event Action<T> OnValueChanged
    {
        add { }
        remove { }
    }

    public abstract T Value { get; set; }

    public bool IsChanged => originalContents is not null && originalContents != Contents;

    protected virtual int Width => 720;

    /// <summary>
    /// The record as a text. The name is added, because the JSON of levels and campaigns lacks it: it comes from their folders.
    /// </summary>
    private string Contents => Value + JsonConvert.SerializeObject(Value, LevelManager.JsonSettings);

    /// <summary>Returns the edited record, or null for "cancel". The form is destroyed with its dialog.</summary>
    /// <param name="name">What the title calls the record.</param>
    /// <param name="store">Writes the edited record. If it throws, the form stays open.</param>
    public Task<T?> Ask(string name, T value, Action<T>? store = null)
    {
        Value = value;
        originalContents = Contents;
        return DialogUiManager.Instance.SaveBuilderAsync(name, "save", "cancel", this, Width, store, () => IsChanged);
    }
}
