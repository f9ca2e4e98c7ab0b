using Rollendra.Engine.Input;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Editor;

/// <summary>A key that opens the editor on the level that is being played.</summary>
public sealed class EditLevelBinding : Component
{
    protected override void Update()
    {
        if (!InputLibrary.SystemPlayer.GetButtonDown(InputActions.EditLevel)) return;
        if (LevelSession.Settings.Level is { Writable: true } && BuilderUtils.IsAvailable) LevelLoader.Instance.LoadEditor();
    }
}
