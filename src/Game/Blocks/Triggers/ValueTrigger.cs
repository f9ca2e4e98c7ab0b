namespace Rollendra.Game.Blocks;

/// <summary>A trigger that sends a value each time it is set, even if the value is the same as before.</summary>
public sealed class ValueTrigger<T>(BlockFragment? component, string name) : ITrigger
{
    private T value = default!;

    public event Action<T>? OnValueChanged;
    public event Action<object?>? OnObjectValueChanged;

    public string Name { get; } = name;
    public BlockFragment? Component { get; } = component;

    public T Value
    {
        get => value;
        set
        {
            this.value = value;
            OnValueChanged?.Invoke(value);
            OnObjectValueChanged?.Invoke(value);
        }
    }

    object? ITrigger.Value
    {
        get => Value;
        set => Value = (T)value!;
    }
}
