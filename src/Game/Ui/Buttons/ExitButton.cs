/*
 * Subscribes a request to quit to the clicks of the button it is attached to.
 */
namespace Rollendra.Game.Ui;

/// <summary>Lets a button end the program.</summary>
public sealed class ExitButton : Component
{
    public OldButton? buttonUi;

    public static OldButton Attach(OldButton button)
    {
        // Awake reads buttonUi, so it must run after the assignment below.
        using var hold = Waking.DeferAwake();
        button.SceneObject.AddComponent<ExitButton>().buttonUi = button;
        return button;
    }

    protected override void Awake() => buttonUi?.WhenClicked(Application.RequestQuit);
}
