/*
 * Creates the long-lived managers, each as a component on a scene object of its own, apart from
 * the two for interface navigation, which share one. Build only wires up a single dependency: the
 * game setup receives the context as its data.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Scenes;

/// <summary>Contains the managers that exist until the program ends.</summary>
public static class DependenciesScene
{
    public const string Name = "Dependencies";

    public static void Build()
    {
        new SceneObject("Sound Manager").AddComponent<SoundManager>();
        new SceneObject("Cursor Manager").AddComponent<CursorManager>();
        new SceneObject("Quit Guard").AddComponent<AltF4FreezeWorkaround>();
        new SceneObject("Dialogs").AddComponent<DialogUiManager>();
        // AddComponent returns the new component, and its SceneObject leads back to the same
        // object for the second one.
        new SceneObject("Interface Navigation").AddComponent<UiNavManager>().SceneObject.AddComponent<UiNavigationFixManager>();
        new SceneObject("Achievements").AddComponent<AchievementManager>();
        new SceneObject("Event Multicast").AddComponent<EventMulticast>();
        new SceneObject("Analytics").AddComponent<Analytics>();
        var context = new SceneObject("Context").AddComponent<Context>();
        // Needs the context from the line before, so these two can't swap places.
        new SceneObject("Game Setup").AddComponent<GameSetup>().Data = context;
    }
}
