namespace Rollendra.Game.Ui;

/// <summary>Shows an object while an option is on.</summary>
public sealed class EnableGameObjectBinding(SceneObject target) : IUiBinding<bool>
{
    /// <summary>Never raised: only the option decides.</summary>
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
