/*
 * Lets code subscribe to clicks without knowing the control's class.
 */
namespace Rollendra.Game.Ui;

public interface IClickable
{
    event Action OnClick;
}
