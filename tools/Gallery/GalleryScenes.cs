/*
 * Keeps a table of scene names with the methods that build them, and Register passes each pair to
 * the SceneManager.
 */
namespace Rollendra.Tools.Galleries;

/// <summary>The scenes that are made to be looked at, by their names.</summary>
public static class GalleryScenes
{
    /// <summary>
    /// The entries only refer to the methods, so filling the table builds nothing. Where Build has
    /// several overloads, the Action type picks the one without parameters. The two death scenes
    /// share one method and need lambdas to fix its argument.
    /// </summary>
    private static readonly (string Name, Action Build)[] scenes =
    [
        ("Gallery", Gallery.Build),
        ("Look Track", LookTrack.Build),
        ("Track Gallery", TrackGallery.Build),
        ("Template Gallery", TemplateGallery.Build),
        ("Test Track", TestTrack.Build),
        ("Skin Gallery", SkinGallery.Build),
        ("Skin Preview", PreviewAllSkins.Build),
        ("Interface Gallery", InterfaceGallery.Build),
        (WidgetGallery.SceneName, WidgetGallery.Build),
        ("Level Test", LevelTest.Build),
        ("Tree Test", JustTest.Build),
        ("Donut Test", DonutTest.Build),
        ("Saw Blade Test", TestSawBlade.Build),
        ("Death Paths", static () => ShowDeaths.Build(showAnims: false)),
        ("Death Replays", static () => ShowDeaths.Build(showAnims: true)),
        ("Tilt Test", SimulatedSensor.Build),
    ];

    public static void Register()
    {
        foreach (var (name, build) in scenes) SceneManager.Register(name, build);
    }
}
