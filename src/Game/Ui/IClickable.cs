namespace Rollendra.Game.Ui;

/// <summary>Everything that can be clicked.</summary>
public interface IClickable
{
    event Action OnClick;
}
