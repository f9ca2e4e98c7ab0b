namespace Rollendra.Game.Ui;

/// <summary>A control's side of a value: the control shows the value and reports the user's changes to it.</summary>
public interface IUiBinding<T>
{
    T Value { get; set; }

    event Action<T> OnValueChanged;
}
