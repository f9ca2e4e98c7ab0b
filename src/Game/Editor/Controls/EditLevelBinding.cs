using Rollendra.Engine.Input;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Editor;

/// <summary>Switches from a played level to the editor when the "edit level" key is pressed.</summary>
public sealed class EditLevelBinding : Component
{
    protected override void Update()
    {
        if (!InputLibrary.SystemPlayer.GetButtonDown(InputActions.EditLevel)) return;
        if (LevelSession.Settings.Level is { Writable: true } && BuilderUtils.IsAvailable) LevelLoader.Instance.LoadEditor();
    }
}
