namespace Rollendra.Game.Editor;

/// <summary>Non-generic interface of <see cref="Form{T}"/>, for finding forms with unsaved changes.</summary>
public interface IForm
{
    bool IsChanged { get; }
}
