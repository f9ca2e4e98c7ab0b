namespace Rollendra.Game.Ui;

/// <summary>Every control that can be clicked.</summary>
public interface IClickable
{
    event Action OnClick;
}
