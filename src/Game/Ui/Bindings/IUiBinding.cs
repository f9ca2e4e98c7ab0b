namespace Rollendra.Game.Ui;

/// <summary>A value that a control displays and that the user can change there.</summary>
public interface IUiBinding<T>
{
    T Value { get; set; }

    event Action<T> OnValueChanged;
}
