/*
 * Connects the level editor's messages to toasts on waking, before Start loads the level, so that
 * messages raised during loading already have a listener.
 */
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Editor;

/// <summary>The shell of the level editor: opens the session's level when the scene starts.</summary>
public sealed class BuilderUi : SceneSingleton<BuilderUi>
{
    private const float ToastSeconds = 3;

    protected override void OnSingletonAwake()
    {
        SoundManager.Instance?.ChangeTheme(null, useDefault: false);
        BuilderManager.Instance.OnMessage += static (icon, title, message) => Toasts.Instance.Left.Show(icon, title, message, ToastSeconds);
    }

    protected override void Start()
    {
        LevelLoader.Instance.EndLoadingTransition(animate: true);
        // Without a level in the session, nothing is loaded here; otherwise the level opens at its
        // root, not inside a group.
        if (LevelSession.Settings.Level is { } level) BuilderManager.Instance.Load(level, LevelBlockSource.RootId);
    }
}
