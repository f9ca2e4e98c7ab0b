using Newtonsoft.Json;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a record in fields and makes a new one of them when it is asked. The record that it was given stays as it is.</summary>
public abstract class Form<T> : Component, IUiBinding<T>, IForm
{
    /// <summary>None for a form that is only a part of another.</summary>
    private string? askedWith;

    /// <summary>A form is read when its dialog is saved; it reports nothing before.</summary>
    public event Action<T> OnValueChanged
    {
        add { }
        remove { }
    }

    public abstract T Value { get; set; }

    public bool IsChanged => askedWith is not null && askedWith != Contents;

    protected virtual int Width => 720;

    /// <summary>The names of levels and campaigns are those of their folders, and no part of what is stored.</summary>
    private string Contents => Value + JsonConvert.SerializeObject(Value, LevelManager.JsonSettings);

    /// <summary>Answers the edited record, or none for "cancel". The form ends with its dialog.</summary>
    /// <param name="name">What the title calls the record.</param>
    /// <param name="store">Writes the edited record. If it throws, the form stays open.</param>
    public Task<T?> Ask(string name, T value, Action<T>? store = null)
    {
        Value = value;
        askedWith = Contents;
        return DialogUiManager.Instance.SaveBuilderAsync(name, "save", "cancel", this, Width, store, () => IsChanged);
    }
}
