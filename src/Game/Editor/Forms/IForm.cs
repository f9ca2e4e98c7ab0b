namespace Rollendra.Game.Editor;

/// <summary>A form of any type, for code that only needs to know whether closing it would lose changes.</summary>
public interface IForm
{
    bool IsChanged { get; }
}
