namespace Rollendra.Game.Editor;

/// <summary>A form of any kind, for those who only want to know whether closing it would lose something.</summary>
public interface IForm
{
    bool IsChanged { get; }
}
