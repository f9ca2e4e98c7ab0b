namespace Rollendra.Game.Dialogs;

/// <summary>Shows and hides an element, either animated or immediately.</summary>
public interface IHideShowAnimation
{
    void Show(bool animate);
    void Hide(bool animate);
}
