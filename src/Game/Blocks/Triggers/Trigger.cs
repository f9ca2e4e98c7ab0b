namespace Rollendra.Game.Blocks;

/// <summary>Tells that something happened, and nothing more.</summary>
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
