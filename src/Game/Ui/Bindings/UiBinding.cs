namespace Rollendra.Game.Ui;

/// <summary>A control's binding that consists of a getter and a setter function. Setting the value raises no event.</summary>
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

    /// <summary>Called by the control when the user has chosen another value. Raises the event without calling the setter.</summary>
    public void ReportChoice(T chosen)
    {
        stored = chosen;
        OnValueChanged?.Invoke(chosen);
    }
}
