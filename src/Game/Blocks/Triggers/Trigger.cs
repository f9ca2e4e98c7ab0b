namespace Rollendra.Game.Blocks;

/// <summary>A trigger without a value: it only tells that something has happened.</summary>
public sealed class Trigger(BlockFragment? component, string name) : ITrigger
{
    public event Action<object?>? OnObjectValueChanged;

    public string Name { get; } = name;
    public BlockFragment? Component { get; } = component;

    public object? Value
    {
        get => null;
        set => OnObjectValueChanged?.Invoke(null);
    }

    public void Fire() => OnObjectValueChanged?.Invoke(null);
}
