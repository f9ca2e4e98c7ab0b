/*
 * Wires a button's click to NavigationManager.Go, which puts the workshop page on top of the open
 * ones.
 */
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Makes a button open the workshop's page.</summary>
public sealed class WorkshopNavButton : Component
{
    private OldButton button = null!;
    private GONavLink workshop = null!;

    public static void Attach(OldButton button, GONavLink workshop)
    {
        // Holds back Awake, which uses button, until both fields are set.
        using var hold = Waking.DeferAwake();
        var link = button.SceneObject.AddComponent<WorkshopNavButton>();
        link.button = button;
        link.workshop = workshop;
    }

    protected override void Awake() => button.OnClick += () => NavigationManager.Instance.Go(workshop);
}
