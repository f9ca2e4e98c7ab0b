namespace Rollendra.Game.Ui;

/// <summary>A binding that ends when its owner is destroyed. The owner is usually a control.</summary>
public interface IOwnedBinding
{
    EngineObject? Owner { get; }
}
