using Newtonsoft.Json;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Base class of forms that edit an object. <see cref="Value"/> returns a new object; the original isn't changed.</summary>
public abstract class Form<T> : Component, IUiBinding<T>, IForm
{
    /// <summary>The contents when the form was opened, to detect changes. Null if this is only a part of another form.</summary>
    private string? originalContents;

    /// <summary>Never raised. The value is read when the user saves the form.</summary>
    public event Action<T> OnValueChanged
    {
        add { }
        remove { }
    }

    public abstract T Value { get; set; }

    public bool IsChanged => originalContents is not null && originalContents != Contents;

    protected virtual int Width => 720;

    /// <summary>The value as a string. ToString() returns the name, which the JSON of levels and campaigns doesn't contain.</summary>
    private string Contents => Value + JsonConvert.SerializeObject(Value, LevelManager.JsonSettings);

    /// <summary>Shows the form in a dialog. Returns the edited object, or null if the user cancels. Then destroys the form.</summary>
    /// <param name="name">What is edited, for the dialog's title: "level".</param>
    /// <param name="store">Saves the edited object. If it throws, the form stays open.</param>
    public Task<T?> Ask(string name, T value, Action<T>? store = null)
    {
        Value = value;
        originalContents = Contents;
        return DialogUiManager.Instance.SaveBuilderAsync(name, "save", "cancel", this, Width, store, () => IsChanged);
    }
}
