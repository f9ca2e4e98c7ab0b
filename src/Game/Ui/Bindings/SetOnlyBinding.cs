namespace Rollendra.Game.Ui;

/// <summary>Calls a function with each value, in place of a control.</summary>
public sealed class SetOnlyBinding<T>(Action<T> callback) : IUiBinding<T>
{
    /// <summary>Never raised: the function only receives values.</summary>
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
