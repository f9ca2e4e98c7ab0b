using Rollendra.Game.Scenes;

namespace Rollendra.Game.Race;

/// <summary>Registers the scene in which levels are played.</summary>
public static class RaceSubsystem
{
    public static void Register()
    {
        SceneManager.Register(LevelScene.Name, LevelScene.Build);
    }
}
