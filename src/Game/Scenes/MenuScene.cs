using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scenes;

/// <summary>The main menu and its pages, before a level in which the players can roll about.</summary>
public static class MenuScene
{
    public const string Name = LevelLoader.MenuScene;

    public static void Build()
    {
        if (LevelLoader.Instance.GetGameplaySettings() is null) Box(Style.Ink3).OnLayer(UiLayer.Race);
        else LevelScene.AddStage().SceneObject.AddComponent<RepaintMenu>();

        var menu = View<MainMenu>();
        var frame = View<GameNavigation>().GoingBackOnEscape();
        menu.levelChoser = LevelChooser.Create(frame);
        menu.levelChoser.workshop = frame.AddPage<MenuWorkshop>();
        menu.settings = OptionsPage.AddTo(frame);

        View<Toasts>().SceneObject.AddComponent<HintManager>();
    }
}
