using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Shell;

/// <summary>Pauses the level editor and hides its panels and notifications while a menu page is open.</summary>
public sealed class EditorMenu : Component
{
    /// <summary>The editor's own interface.</summary>
    public SceneObject? Ui;

    protected override void Awake() => NavigationManager.Instance.Chunks.Subscribe(this, names => SetCovered(names.Any()));

    protected override void OnDestroy() => Clock.Scale = 1;

    private void SetCovered(bool covered)
    {
        Clock.Scale = covered ? 0 : 1;
        Ui?.Active = !covered;
        Toasts.Instance?.GetComponent<Canvas>()!.Enabled = !covered;
    }
}
