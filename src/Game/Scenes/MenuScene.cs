using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scenes;

/// <summary>The main menu and its pages, in front of a level in which the players can roll about.</summary>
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

        // Notices appear in the bottom left corner, because in the middle of the edge they would cover the buttons. While they are hidden,
        // they lie just outside the window.
        toasts.Left.At(Corner.BottomLeft, 0, 88, toasts.Left.Rect().SizeDelta.x, 0).Pivoted(Corner.BottomRight);
    }

    private static void AddBackdrop(Level? level)
    {
        if (level is null)
        {
            Box(Style.Ink3).OnLayer(UiLayer.Race);
            return;
        }

        var stage = LevelScene.AddStage().SceneObject;
        stage.AddComponent<RepaintMenu>();
        if (level.Custom) stage.AddComponent<BackdropWatch>();
    }
}
