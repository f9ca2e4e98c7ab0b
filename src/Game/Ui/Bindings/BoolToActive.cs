namespace Rollendra.Game.Ui;

/// <summary>Shows or hides an object, depending on a bool.</summary>
public sealed class BoolToActive : Component, IUiBinding<bool>
{
    public SceneObject? target;
    public bool inverted;

    /// <summary>Never raised: the object only displays the value.</summary>
    public event Action<bool> OnValueChanged
    {
        add { }
        remove { }
    }

    public bool Value
    {
        get => target is { Active: true } != inverted;
        set
        {
            if (target is { } shown) shown.Active = value != inverted;
        }
    }
}
