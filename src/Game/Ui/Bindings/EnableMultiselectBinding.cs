namespace Rollendra.Game.Ui;

/// <summary>Lets several rows of a list be chosen while an option is on.</summary>
public sealed class EnableMultiselectBinding(ListView list) : IUiBinding<bool>
{
    /// <summary>Never raised: only the option decides.</summary>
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
