namespace Rollendra.Game.Ui;

/// <summary>Activates an object while the bound property is true.</summary>
public sealed class EnableGameObjectBinding(SceneObject target) : IUiBinding<bool>
{
    /// <summary>Never raised: the object only follows the property and has no input of its own.</summary>
    public event Action<bool> OnValueChanged
    {
        add { }
        remove { }
    }

    public bool Value
    {
        get => target.Active;
        set => target.Active = value;
    }
}
