using Rollendra.Game.Blocks;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Editor;

/// <summary>The shell of the level editor: opens the session's level when the scene starts.</summary>
public sealed class BuilderUi : SceneSingleton<BuilderUi>
{
    protected override void OnSingletonAwake() => SoundManager.Instance?.ChangeTheme(null, useDefault: false);

    protected override void Start()
    {
        LevelLoader.Instance.EndLoadingTransition(animate: true);
        if (LevelSession.Settings.Level is { } level) BuilderManager.Instance.Load(level, LevelBlockSource.RootId);
    }
}
