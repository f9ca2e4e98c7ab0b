using Rollendra.Engine.Graphics;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Templates;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Scenes;

/// <summary>The scene in which levels are played. The level, its balls and its cameras are created by the game manager.</summary>
public static class LevelScene
{
    public const string Name = "Level";

    /// <summary>As a fraction of the window's width.</summary>
    private const float HalfSplitscreenGap = 0.002f;

    /// <summary>Adds the objects that run a level. The menu uses this too, for the level in its background.</summary>
    public static GameManager AddStage()
    {
        Light.MakeSun();
        var game = new SceneObject("Game Manager") { Tag = Tags.GameManager }.AddComponent<GameManager>();
        game.ballPrefab = "Entities/Actor/Ball";
        game.raceManager = LevelSceneTemplates.RaceManager;
        game.arenaManager = LevelSceneTemplates.ArenaManager;
        game.raceReplayManager = LevelSceneTemplates.ReplayManager;
        game.themes = [ThemeTemplates.StormNight];

        var cameras = new SceneObject("Camera Manager") { Tag = Tags.CameraManager }.AddComponent<CameraManager>();
        cameras.splitscreenOffset = HalfSplitscreenGap;
        return game;
    }

    public static void Build()
    {
        AddStage();
        var keys = new SceneObject("Level Keys");
        keys.AddComponent<RestartLevel>();
        keys.AddComponent<EditLevelBinding>();
        keys.AddComponent<NextPreviousLevelBinding>();
        new SceneObject("Tilt").AddComponent<GyroControl>();
        new SceneObject("On-Screen Controls").AddComponent<OnScreenControlsDisplay>();
        var calibrateButton = Widgets.View<CalibrateButtonChecker>();

        var frame = Widgets.View<GameNavigation>();
        frame.SceneObject.AddComponent<GameMenu>().hideOnNavigation = [keys, calibrateButton.SceneObject];
        QuickMenu.AddTo(frame);

        // Creates the overlay with the frame rate. It stays hidden unless the player has enabled it.
        Widgets.View<Stats>();
        Widgets.View<Toasts>().SceneObject.AddComponent<HintManager>();
    }
}
