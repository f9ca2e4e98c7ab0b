namespace Rollendra.Game.Ui;

/// <summary>A binding that ends together with its owner, for example with the control that it belongs to.</summary>
public interface IOwnedBinding
{
    EngineObject? Owner { get; }
}
