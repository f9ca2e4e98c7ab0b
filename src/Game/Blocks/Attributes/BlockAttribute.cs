namespace Rollendra.Game.Blocks;

/// <summary>A value that lives in a component of the block; every write reaches it and is told, changed or not.</summary>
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

    /// <summary>Tells those who know the type that the value behind this attribute has changed.</summary>
    public void TriggerOnValueChanged() => OnValueChanged?.Invoke(Value);

    IBlockAttribute IWrappable.Wrap(string name, IBlockAttribute[] attributes) => ExposeFragment.WrapComposite<T>(name, attributes);

    public string? GetParam(string key) => prms?.GetValueOrDefault(key);

    public override string ToString() => $"{Name}: {Value}";
}
