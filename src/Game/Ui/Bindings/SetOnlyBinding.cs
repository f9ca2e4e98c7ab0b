namespace Rollendra.Game.Ui;

/// <summary>Binds a property to a callback instead of a control. The callback receives every new value.</summary>
public sealed class SetOnlyBinding<T>(Action<T> callback) : IUiBinding<T>
{
    /// <summary>Never raised: the callback only receives values.</summary>
    public event Action<T> OnValueChanged
    {
        add { }
        remove { }
    }

    public T Value
    {
        get => default!;
        set => callback(value);
    }
}
