using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Race;

namespace Rollendra.Game.Tests.Limits;

/// <summary>A floor with a few blocks as an author may set them, in which marbles wander about.</summary>
internal sealed class RandomYard(int seed)
{
    private const int Things = 7;

    /// <summary>No machine or zone of plausible strength makes a marble faster than this.</summary>
    private const float TopSpeed = 100;

    /// <summary>Messages that the game rightly shows to the author.</summary>
    private static readonly string[] allowedMessages = ["too large", "can't emit"];

    private static readonly string[] unplaced = ["Start", "Finish", "DeathZone", "Container", "expose", "scriptgraph"];
    private static readonly Lazy<List<Subject>> palette =
        new(() => Subject.All().FindAll(subject => subject.Id is not null && !unplaced.Contains(subject.Name)));

    private readonly PlausibleValues values = new(seed);

    /// <returns>What went wrong, if anything did.</returns>
    public string? Play()
    {
        using var folder = new TemporaryFolder();
        var things = Enumerable.Range(0, Things).Select(_ => Place(values.Pick(palette.Value))).ToArray();
        folder.WithYard([Yard.Start, .. things]);
        using var errors = new RepeatedErrors();
        using var run = new LevelRun(folder.Path, Yard.Level, "--players", values.Pick(["1", "2"]));
        var fault = Wander(run) ?? FindRestlessMarble(run) ?? errors.All.FirstOrDefault(error => !allowedMessages.Any(error.Contains));
        return fault is null ? null : $"{fault}, among {string.Join("; ", things.AsEnumerable())}";
    }

    private static List<Block> Blocks =>
        GameManager.Instance!.LevelRoot!.Transform.Children().Select(child => child.GetComponent<Block>()).OfType<Block>().ToList();

    /// <summary>Each marble heads for one thing after the other, and now and then a player gives up.</summary>
    private string? Wander(LevelRun run)
    {
        var balls = run.Race.Players;
        foreach (var ball in balls) ball.GetComponent<HumanController>()!.Enabled = false;
        var positions = Blocks.Where(block => block.ID != "DeathZone").Select(block => block.Transform.Position).ToList();
        for (var leg = 0; leg < 12; leg++)
        {
            var targets = balls.ConvertAll(_ => values.Pick(positions) + new Vector3(values.Between(-1, 1), 0, values.Between(-1, 1)));

            // A single player gives up with R. Two players have a key each.
            var giveUp = balls.Count == 1 ? KeyCode.R : values.Pick([KeyCode.RightControl, KeyCode.Q]);
            if (values.OneIn(4)) Keyboard.Press(giveUp);
            for (var i = 0; i < 30; i++)
            {
                foreach (var (ball, target) in balls.Zip(targets))
                    ball.GetComponent<Ball>()!.Direction = (target - ball.Transform.Position).SetY(0).Normalized;
                run.Host.Step(0.05f);
                if (balls.Select(FaultOnTheWay).FirstOrDefault(fault => fault is not null) is { } found) return found;
            }

            Keyboard.Release(giveUp);
            SceneManager.FindAll<SkinShop>().ForEach(shop => shop.Close());
        }

        foreach (var ball in balls) ball.GetComponent<Ball>()!.Direction = default;
        return null;
    }

    private static string? FaultOnTheWay(GameEntity ball)
    {
        // Leaves out the speed of falling: a marble that is thrown past the death zone falls deep before the game brings it back.
        var speed = ball.GetComponent<Rigidbody>()!.Velocity.ProjectOnPlane(ball.GetComponent<Gravity>()!.Direction).Length;
        if (!ball.Transform.Position.IsFinite) return "is nowhere";
        return ball.Alive && !(speed < TopSpeed) ? $"rolls at {speed}" : null;
    }

    /// <summary>Switches off all machines. Returns what keeps a marble from resting on the floor, if anything does.</summary>
    private static string? FindRestlessMarble(LevelRun run)
    {
        run.Host.Step(3);
        const string floor = "Block 0";
        foreach (var block in Blocks.Where(block => block.ID is not ("Start" or "DeathZone") && block.SceneObject.Name != floor))
            block.SceneObject.Active = false;

        // Time to come back and roll out. After that, no marble may die.
        run.Host.Step(12);
        var deaths = run.Race.Players.ConvertAll(ball => ball.Deahts);
        run.Host.Step(6);
        return run.Race.Players.Zip(deaths, FaultAtRest).FirstOrDefault(fault => fault is not null);
    }

    private static string? FaultAtRest(GameEntity ball, int deathsBefore)
    {
        var body = ball.GetComponent<Rigidbody>()!;

        // If a gravity zone has pulled the marble to a checkpoint on a wall, it falls from there without the zone.
        if (ball.GetComponent<CheckpointManager>()!.LastValid.Down != Vector3.Down) return null;
        if (ball.Deahts > deathsBefore) return $"dies without end, down is {ball.GetComponent<Gravity>()!.Direction}";
        if (!ball.Alive || !ball.Running || ball.Skin is not { Running: true } skin) return "is gone";
        if (!skin.GetComponentsInChildren<Renderer>().Exists(part => part.SharedMaterials.All(IsSolid))) return "can't be seen";
        if (!ball.Controllable || body.IsKinematic || !body.DetectCollisions) return "is held";
        return body.Velocity.Length < 1 ? null : $"never rests, rolls at {body.Velocity.Length}";
    }

    private static bool IsSolid(Material? material) => material is null || !material.HasProperty("_Color") || material.Color.a > 0.9f;

    /// <summary>Puts something at a random place of the floor, with random values for about half of its attributes.</summary>
    private Yard.Thing Place(Subject subject)
    {
        // This attribute adds the fragment to the block.
        var attributes = subject.AddingAttribute.Select(attribute => attribute.Split('=')).ToDictionary(pair => pair[0], pair => pair[1]);

        // Marbles have to rest on checkpoints.
        attributes["transform_0_rotation"] = subject.Name == "Checkpoint" ? "0,0,0"
            : $"{Quarter()},{values.Pick([0, 45, 90, 180, 225, 270])},{Quarter()}";
        foreach (var setting in subject.Settings.Where(setting => !setting.Key.StartsWith("transform_") && values.OneIn(2)))
            if (Text(setting) is { } text) attributes[setting.Key] = text;

        var position = FormattableString.Invariant($"{values.Between(-7, 7)},{values.Pick([0, 0, 0.1f, 1])},{values.Between(3, 14)}");
        int[] sizes = [1, 2, 4, 10];
        var scale = values.OneIn(2) ? "1,1,1" : $"{values.Pick(sizes)},{values.Pick(sizes)},{values.Pick(sizes)}";
        var json = string.Join(',', attributes.Select(pair => $"\"{pair.Key}\":\"{pair.Value}\""));
        return new Yard.Thing(subject.Id!, position, scale, json);
    }

    private string? Text(Subject.Setting setting) => values.For(setting.Attribute, setting.Value) is { } value
        ? TransformUtils.GetTransform(value.GetType()).Serialize(value, null)
        : setting.Attribute is BlockAttribute<SceneObject> ? $"0000000{values.Pick([1, 2, 3, 4, 5, 6, 7, 8])}" : null;

    private int Quarter() => values.OneIn(4) ? values.Pick([90, 180, 270]) : 0;
}
