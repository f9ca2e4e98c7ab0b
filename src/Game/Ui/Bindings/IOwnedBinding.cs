namespace Rollendra.Game.Ui;

/// <summary>A binding that lives no longer than something else, for example the control whose part it is.</summary>
public interface IOwnedBinding
{
    EngineObject? Owner { get; }
}
