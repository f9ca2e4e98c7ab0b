/*
 * Pairs scene names with the methods that build them and passes the pairs to SceneManager, so that
 * scenes can be registered without being built.
 */
namespace Rollendra.Game.Scenes;

/// <summary>Every scene of the game by its name.</summary>
public static class AllScenes
{
    /// <summary>
    /// Holds delegates, so listing a scene here doesn't run its Build method.
    /// </summary>
    private static readonly (string Name, Action Build)[] scenes =
    [
        (StartScene.Name, StartScene.Build),
        (DependenciesScene.Name, DependenciesScene.Build),
        (LevelScene.Name, LevelScene.Build),
        ("Gallery", Gallery.Build),
        ("Look Track", LookTrack.Build),
        ("Track Gallery", TrackGallery.Build),
        ("Test Track", TestTrack.Build),
        ("Skin Gallery", SkinGallery.Build),
        ("Interface Gallery", InterfaceGallery.Build),
    ];

    public static void Register()
    {
        foreach (var (name, build) in scenes) SceneManager.Register(name, build);
    }
}
