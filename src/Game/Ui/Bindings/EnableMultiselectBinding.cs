namespace Rollendra.Game.Ui;

/// <summary>Allows multiple selection in a list while the bound property is true.</summary>
public sealed class EnableMultiselectBinding(ListView list) : IUiBinding<bool>
{
    /// <summary>Never raised: the list only follows the property and never changes this setting itself.</summary>
    public event Action<bool> OnValueChanged
    {
        add { }
        remove { }
    }

    public bool Value
    {
        get => list.AllowMultiple;
        set => list.AllowMultiple = value;
    }
}
