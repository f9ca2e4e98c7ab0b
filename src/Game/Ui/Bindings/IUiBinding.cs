namespace Rollendra.Game.Ui;

/// <summary>The control's side of a value: controls show it and report what the user makes of it.</summary>
public interface IUiBinding<T>
{
    T Value { get; set; }

    event Action<T> OnValueChanged;
}
