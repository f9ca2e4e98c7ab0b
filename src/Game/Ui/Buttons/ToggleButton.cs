using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>A button with two states, which can have different icons. Only a click raises the event.</summary>
public sealed class ToggleButton : OldButton, IUiBinding<bool>
{
    /// <summary>The icons for the two states. If null, the icon doesn't change.</summary>
    public string? IconWhenOff;
    public string? IconWhenOn;

    [Stored] private bool value;

    public event Action<bool>? OnValueChanged;

    public bool Value
    {
        get => value;
        set
        {
            this.value = value;
            if ((value ? IconWhenOn : IconWhenOff) is { } icon) Icon = icon;
        }
    }

    protected override void Click(PointerEvent pointer)
    {
        Value = !Value;
        base.Click(pointer);
        OnValueChanged?.Invoke(Value);
    }
}
