/*
 * Reads recorded death paths from a file and shows them in a level once its players have been
 * placed. Build stores the data and the view, then adds a LevelTest to open a level; the wait runs
 * from the loaded scene to the loaded level to the placed players, and ends in Show. Show fixes
 * the cameras in place and either draws the paths at once or starts Replay, which releases one
 * ball after another.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;

namespace Rollendra.Tools.Galleries;

/// <summary>Shows where balls have died in the next level that opens: as balls that repeat it, or as lines from green to red.</summary>
public sealed class ShowDeaths : Singleton<ShowDeaths>
{
    private const float PointRadius = 0.2f;

    private static readonly Color first = Color.Rgb(0x00FF00);
    private static readonly Color last = Color.Rgb(0xFF0000);

    /// <summary>A list of death paths.</summary>
    public string deathsJson = "[]";
    public bool showAnims;
    public float delay = 2;

    /// <summary>In seconds. The balls start one after another, spread evenly over this time.</summary>
    public float animLength = 8;
    public int maxPlayers = 100;

    /// <summary>All cameras stand here.</summary>
    public Transform camTransformData = null!;

    private List<DeathPath> paths = [];

    public static void Build(bool showAnims)
    {
        var deaths = new SceneObject("Show Deaths").AddComponent<ShowDeaths>();
        deaths.deathsJson = File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "Trials", "deaths.json"));
        deaths.showAnims = showAnims;
        deaths.camTransformData = new SceneObject("View", deaths.Transform).Transform;
        deaths.camTransformData.Position = new Vector3(10, 32, -14);
        // Has to come after the position, from which the direction is worked out.
        deaths.camTransformData.LookAt(new Vector3(-10, 1, 6));
        LevelTest.Add();
    }

    protected override void OnSingletonAwake() => SceneManager.SceneLoaded += AwaitLevel;

    /// <summary>
    /// The event belongs to the scene manager and outlives this object, so the handler must be
    /// taken off again.
    /// </summary>
    protected override void OnDestroy() => SceneManager.SceneLoaded -= AwaitLevel;

    private void AwaitLevel(LoadedScene scene)
    {
        // Scenes other than the level are passed over, as is a level scene without a game manager.
        if (scene.Name != LevelScene.Name || GameManager.Instance is not { } game) return;
        game.OnLevelLoadedAutoTrigger += _ => game.GameplayManager!.OnPlayersPlaced += () => Show(game);
    }

    private void Show(GameManager game)
    {
        // Leaves out the last point of each ball that fell, because it lies deep in the abyss.
        paths = JsonUtils.FromJson<List<DeathPath>>(deathsJson) ?? [];
        foreach (var fall in paths.Where(death => death.Impact == Vector3.Zero)) fall.Path = [.. fall.Path.SkipLast(1)];

        foreach (var camera in CameraManager.Instance!.Cameras)
        {
            // The follower has to go before the camera is placed, or it would draw the camera back
            // to its ball.
            DestroyNow(camera.GetComponent<HookCameraToEntity>());
            DestroyNow(camera.GetComponent<Follow>());
            DestroyNow(camera.GetComponent<CameraShaker>());
            camera.Transform.SetPositionAndRotation(camTransformData.LocalPosition, camTransformData.LocalRotation);
        }

        if (showAnims) game.StartRoutine(Replay((RaceManager)game.GameplayManager!));
        else paths.ForEach(Draw);
        // The view looks at a point 42 units away, so the fog is pushed well beyond the paths.
        Atmosphere.FogStart = 100;
        Atmosphere.FogEnd = 130;
    }

    private IEnumerator<Wait> Replay(RaceManager race)
    {
        yield return Wait.Seconds(1);
        var actor = race.Players[0];
        var skin = (BreakableSkin)Context.Instance.SkinManager.SetSkinUnchecked(actor, SkinManager.Default);
        var marble = (MarbleRenderer)skin.meshRenderer;
        // The look is copied out of a real player with the default skin, and this must happen
        // before that player is removed from the race.
        var look = new Likeness(marble.Look, marble.Color, marble.Radius, actor.Transform.LocalScale, skin.brokenBallPrefab);
        race.RemovePlayer(actor);

        yield return Wait.Seconds(delay);
        var shown = paths.Take(maxPlayers).ToList();
        EngineLog.Say($"Replaying [{shown.Count}] deaths.");
        foreach (var death in shown)
        {
            Release(death, look);
            // With 100 deaths and 8 seconds, a ball starts every 0.08 seconds. An empty list never
            // gets here, so there is no division by zero.
            yield return Wait.Seconds(animLength / shown.Count);
        }
    }

    private static void Release(DeathPath death, Likeness look)
    {
        // Holds back waking until the method ends, by which time the path, the shards and the
        // scale have been set.
        using var hold = Waking.DeferAwake();
        // An empty path places the ball at the origin.
        var marble = SceneParts.Marble(death.Path.FirstOrDefault(), look.Look, look.Color);
        marble.Radius = look.Radius;
        marble.Transform.LocalScale = look.Scale;
        var ghost = marble.SceneObject;
        ghost.Name = "Player";

        // Kinematic, so that the recorded path moves the ball and not the physics.
        ghost.AddComponent<Rigidbody>().IsKinematic = true;
        var travel = ghost.AddComponent<TravelPath>();
        travel.Path = death;
        travel.BorkenBallPrefabs = look.Shards;
    }

    private static void Draw(DeathPath death)
    {
        // The cast keeps the share from being an integer division, which would paint all the
        // points green. With four points the shares are 0, 0.25, 0.5 and 0.75.
        foreach (var (index, point) in death.Path.Index())
            SceneParts.Marble(point, default, Color.Lerp(first, last, (float)index / death.Path.Count), PointRadius).Band = 0;

        var line = new SceneObject("Death Path").AddComponent<LineRenderer>();
        line.Points = [.. death.Path];
        line.StartColor = first;
        line.EndColor = last;
    }

    private sealed record Likeness(MarbleLook Look, Color Color, float Radius, Vector3 Scale, string Shards);
}
