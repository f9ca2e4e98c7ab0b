/*
 * Registers factories for the objects that run a level: a camera, three managers and a lift. The
 * managers don't hold a camera object but name its template by id, so all of them share the setup
 * in MakeCamera. Each manager is a single root object, and the components on it decide what that
 * mode can do.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Input;
using Rollendra.Game.Race;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the managers and the camera that a level scene needs for a race, an arena or a replay.</summary>
public static class LevelSceneTemplates
{
    /// <summary>
    /// These ids are both the keys in Register and the values assigned to fields such as
    /// cameraPrefab, so use the constants and don't repeat the text.
    /// </summary>
    public const string RaceManager = "Race/Race Manager";
    public const string ArenaManager = "Race/Arena Manager";
    public const string ReplayManager = "Race/Replay Manager";
    public const string RaceCamera = "Race/Camera";
    private const string Lift = "Race/Lift";

    /// <summary>Position of the chase camera relative to the ball.</summary>
    public static readonly Vector3 ChaseOffset = new(9, 14, -9);
    private const float FieldOfView = 35;
    private const float FollowSpeed = 8;

    /// <summary>Seconds until a ball that broke or fell off the track respawns.</summary>
    private const float RespawnDelay = 2;

    public static void Register()
    {
        TemplateRegistry.Register(RaceCamera, MakeCamera);
        TemplateRegistry.Register(RaceManager, MakeRaceManager);
        TemplateRegistry.Register(ArenaManager, MakeArenaManager);
        TemplateRegistry.Register(ReplayManager, MakeReplayManager);
        TemplateRegistry.Register(Lift, LiftTemplate.Make);
    }

    private static SceneObject MakeCamera()
    {
        var root = new SceneObject("Race Camera") { Tag = Tags.MainCamera };
        root.AddComponent<Camera>().FieldOfView = FieldOfView;
        var follow = root.AddComponent<Follow>();
        // The offset (9, 14, -9) is about 18.9 long and 12.7 along the floor, so the camera sees
        // the ball from roughly 48 degrees above the horizontal.
        follow.Offset = ChaseOffset;
        follow.FollowSpeed = FollowSpeed;
        // The shake component works on two neighbours on the same object, so both references are
        // set here.
        var shake = root.AddComponent<SyncShakeToFollow>();
        shake.follow = follow;
        shake.shaker = root.AddComponent<CameraShaker>();
        return root;
    }

    private static SceneObject MakeRaceManager()
    {
        var root = new SceneObject("Race Manager");
        var race = root.AddComponent<RaceManager>();
        race.cameraPrefab = RaceCamera;
        race.Delay = RespawnDelay;
        // Race and replay managers both carry this system, but only the race also gets an
        // InputSelector.
        root.AddComponent<RecordReplaySystem>();
        root.AddComponent<InputSelector>();
        return root;
    }

    private static SceneObject MakeArenaManager()
    {
        var root = new SceneObject("Arena Manager");
        var arena = root.AddComponent<ArenaManager>();
        arena.cameraPrefab = RaceCamera;
        arena.PlatformInstance = Lift;
        return root;
    }

    private static SceneObject MakeReplayManager()
    {
        var root = new SceneObject("Replay Manager");
        root.AddComponent<RaceReplayManager>().cameraPrefab = RaceCamera;
        root.AddComponent<RecordReplaySystem>();
        return root;
    }
}
