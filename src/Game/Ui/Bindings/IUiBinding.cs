namespace Rollendra.Game.Ui;

/// <summary>The control's side of a value: controls show it and report what the user makes of it.</summary>
public interface IUiBinding<T>
{
    T Value { get; set; }

    event Action<T> OnValueChanged;
}

/// <summary>A binding that lives no longer than something else, for example the control whose part it is.</summary>
public interface IOwnedBinding
{
    EngineObject? Owner { get; }
}
