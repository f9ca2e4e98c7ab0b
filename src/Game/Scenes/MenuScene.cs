using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scenes;

/// <summary>The main menu and its pages. In the background, a level runs in which the players can roll.</summary>
public static class MenuScene
{
    public const string Name = LevelLoader.MenuScene;

    public static void Build()
    {
        AddBackdrop(LevelLoader.Instance.GetGameplaySettings()?.Level);
        var menu = View<MainMenu>();
        var frame = View<GameNavigation>().GoingBackOnEscape();
        menu.levelChoser = LevelChooser.Create(frame);
        menu.levelChoser.workshop = frame.AddPage<MenuWorkshop>();
        menu.settings = OptionsPage.AddTo(frame);

        var toasts = View<Toasts>();
        toasts.SceneObject.AddComponent<HintManager>();

        // Notices at the left edge appear in the lower corner, because in the middle they would cover the buttons. The pivot at their right
        // edge places them outside the window until they slide in.
        const float distanceFromBottom = 88;
        var width = toasts.Left.Rect().SizeDelta.x;
        toasts.Left.At(Corner.BottomLeft, 0, distanceFromBottom, width, 0).Pivoted(Corner.BottomRight);
    }

    private static void AddBackdrop(Level? level)
    {
        if (level is null)
        {
            Box(Style.Ink3).OnLayer(UiLayer.Race);
            return;
        }

        // The game manager gets the level from the level loader. If the level allows it, RepaintMenu gives it the colours of the level that
        // the player will play next.
        var gameManager = LevelScene.AddStage().SceneObject;
        gameManager.AddComponent<RepaintMenu>();

        // A level that isn't part of the game may be too slow for the menu. BackdropWatch replaces it in this case.
        if (level.Custom) gameManager.AddComponent<BackdropWatch>();
    }
}
