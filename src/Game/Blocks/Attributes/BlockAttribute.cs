namespace Rollendra.Game.Blocks;

/// <summary>A value that one of the block's components holds. Setting it always raises the events, even if the value is the same.</summary>
public sealed class BlockAttribute<T>(
    Func<T> getter, Action<T> setter, string name, AttributeModifier modifier = AttributeModifier.None,
    Dictionary<string, string>? prms = null) : IBlockAttribute, IWrappable
{
    public event Action<T>? OnValueChanged;
    public event Action<object?>? OnObjectValueChanged;

    public bool ReadOnly { get; set; }
    public string Name { get; } = name;
    public AttributeModifier Modifier { get; } = modifier;
    public Dictionary<string, string> Params => field ??= prms ?? [];

    public T Value
    {
        get => getter();
        set
        {
            setter(value);
            OnValueChanged?.Invoke(value);
            OnObjectValueChanged?.Invoke(value);
        }
    }

    object? IBlockAttribute.Value
    {
        get => Value;
        set => Value = (T)value!;
    }

    /// <summary>Reports that the component's value has changed, but only to the subscribers of the typed event.</summary>
    public void TriggerOnValueChanged() => OnValueChanged?.Invoke(Value);

    IBlockAttribute IWrappable.Wrap(string name, IBlockAttribute[] attributes) => ExposeFragment.WrapComposite<T>(name, attributes);

    public string? GetParam(string key) => prms?.GetValueOrDefault(key);

    public override string ToString() => $"{Name}: {Value}";
}
