namespace Rollendra.Game.Ui;

/// <summary>A control made of functions. Setting its value stores it and calls the setter, and raises nothing.</summary>
public class UiBinding<T>(Func<T>? getter, Action<T>? setter, T value = default!) : IUiBinding<T>, IOwnedBinding
{
    private T stored = value;

    public event Action<T>? OnValueChanged;

    public T Value
    {
        get => getter != null ? getter() : stored;
        set
        {
            stored = value;
            setter?.Invoke(value);
        }
    }

    public EngineObject? Owner { get; init; }

    /// <summary>For the control behind it: the user has chosen another value.</summary>
    public void Announce(T chosen)
    {
        stored = chosen;
        OnValueChanged?.Invoke(chosen);
    }
}
