namespace Rollendra.Game.Dialogs;

/// <summary>Something that appears and disappears, either animated or at once.</summary>
public interface IHideShowAnimation
{
    void Show(bool animate);
    void Hide(bool animate);
}
