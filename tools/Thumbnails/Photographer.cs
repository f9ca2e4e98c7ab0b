using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Templates;

namespace Rollendra.Tools.Thumbnails;

/// <summary>Opens one level after the other, with a marble for each player at the start, and keeps a picture of it.</summary>
internal sealed class Photographer : Component
{
    public const string Template = "Tools/Photographer";
    private const string File = "thumbnail.jpg";

    private static readonly Queue<(Campaign Campaign, Level Level)> waiting = [];

    /// <summary>The names of the levels to take pictures of. If empty, all levels.</summary>
    public static string[] Wanted { get; set; } = [];

    /// <summary>In sandbox mode, because nothing covers the level there.</summary>
    public static SceneObject Make()
    {
        var made = TemplateRegistry.Create(LevelSceneTemplates.RaceManager);
        made.GetComponent<RaceManager>()!.Sandbox = true;
        made.AddComponent<Photographer>();
        return made;
    }

    protected override void Start()
    {
        if (waiting.Count == 0) FindLevels();

        // The game starts with its first level and one player. Only the levels that are opened from here on have all players.
        var settings = GetComponent<RaceManager>()!.Settings;
        if (settings.Players.Length < Player.Defaults.Count)
        {
            // The game makes no marbles while it asks for the players' controls.
            Context.Settings.ShowInputHelp = false;

            // By now the game has read its settings, which adapt the quality to the machine's speed. A busy machine would draw no shadows.
            Quality.Level = QualityLevel.High;
            OpenNext();
            return;
        }

        var shot = Shot.Of(settings.Level.Name);
        if (shot is { Early: true }) After(Wait.NextFrame, () => Arrange(shot));
        After(Wait.Seconds(shot?.Seconds ?? 1), () =>
        {
            Arrange(shot);
            After(Wait.NextFrame, () => Take(shot));
        });
    }

    private static void FindLevels()
    {
        foreach (var campaign in Context.Instance.LevelManager.Campaings)
            foreach (var entry in campaign.AllLevels.Where(entry => Wanted.Length == 0 || Wanted.Contains(entry.Name)))
                waiting.Enqueue((campaign, entry.Level!));
    }

    private static void OpenNext()
    {
        if (waiting.TryPeek(out var next))
            LevelLoader.Instance.LoadLevel(new GameplaySettings(next.Campaign, next.Level, [.. Player.Defaults]));
        else
            Application.Quit();
    }

    private void Arrange(Shot? shot)
    {
        var balls = GetComponent<RaceManager>()!.Players;
        foreach (var (ball, place) in balls.Zip(shot?.Marbles ?? []))
            ball.Transform.Position = OnGround(new Vector2(place.X, place.Z))
                + Vector3.Up * (ball.GetComponent<Ball>()!.Radius + place.Height);
    }

    /// <summary>The track's height at a place, without marbles and without things that swing above the track.</summary>
    private static Vector3 OnGround(Vector2 place)
    {
        var above = new Vector3(place.x, 100, place.y);
        return Casts.Ray(above, Vector3.Down, out var ground, 200, Layers.Mask(Layers.Ground)) ? ground.Point : above.SetY(0);
    }

    private static void Take(Shot? shot)
    {
        var camera = new SceneObject("Photographer").AddComponent<Camera>();
        camera.FieldOfView = 35;
        camera.BackgroundColor = LevelSession.Settings.Level!.BackgroundColor;
        var follow = camera.SceneObject.AddComponent<Follow>();
        follow.Offset = LevelSceneTemplates.ChaseOffset;
        follow.OffsetMultiplier = shot?.Distance ?? 1.6f;
        LevelPreviewSnapshot snapshot;
        using (Waking.DeferAwake())
        {
            snapshot = camera.SceneObject.AddComponent<LevelPreviewSnapshot>();
            snapshot.Camera = camera;

            // Larger than the pictures that authors take, because a level's page shows it 900 pixels high on a usual screen.
            snapshot.resultWidth = 1600;
            snapshot.resultHeight = 900;
            snapshot.width = snapshot.resultWidth * 2;
            snapshot.height = snapshot.resultHeight * 2;
        }

        snapshot.TakeSnapshot(Keep, shot is null ? null : OnGround(shot.Place));
    }

    private static void Keep(Texture2D picture)
    {
        var (campaign, level) = waiting.Dequeue();
        var catalogue = Context.Instance.LevelManager;
        System.IO.File.WriteAllBytes(Path.Combine(level.Path!, File), picture.ToJpg());
        level.ThumbnailPath = File;
        catalogue.Save(level, refresh: false);

        // The picture of the menu's backdrop is also that of the whole campaign.
        if (level.IsMenu)
        {
            System.IO.File.WriteAllBytes(Path.Combine(campaign.Path!, File), picture.ToJpg());
            campaign.ThumbnailPath = File;
            catalogue.Save(campaign, refresh: false);
        }

        Console.WriteLine($"{campaign}/{level}");
        OpenNext();
    }
}
