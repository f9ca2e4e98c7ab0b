using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>The marble of a player. If that player doesn't take part, the output keeps its last value, which is empty at first.</summary>
public sealed class Player : EntityBase
{
    [Input] public PlayerSlot slot = PlayerSlot.P1;
    [Output] public SceneObject? player;

    public override void Run()
    {
        foreach (var entity in entities)
            if (entity.IsAlive && entity.Owner?.Slot == slot) player = entity.SceneObject;
    }
}

/// <summary>Finds the player's marble that is nearest to an object, seen from above.</summary>
public sealed class ClosestEntity : EntityBase
{
    [Input] public Transform? closestTo;
    [Output] public SceneObject? entity;

    public override void Run()
    {
        var origin = Require(closestTo).Position.FromXZ();
        GameEntity? nearest = null;
        foreach (var ball in entities)
            if (ball.IsAlive && (nearest is null || DistanceOf(ball) < DistanceOf(nearest))) nearest = ball;
        entity = nearest?.SceneObject ?? throw new InvalidOperationException("There are no marbles.");

        float DistanceOf(GameEntity ball) => (ball.Transform.Position.FromXZ() - origin).Length;
    }
}

/// <summary>Writes a value to the program's output, to find out what a script does.</summary>
public sealed class Print : EntityBase
{
    private const int MaxLineLength = 500;

    [Input] public object? @object;

    public override void Run()
    {
        SpendSteps(ScriptLimits.HeavyWorkSteps);
        var text = Convert.ToString(Require(@object), System.Globalization.CultureInfo.InvariantCulture) ?? "";

        // Replaces control characters, because the terminal that shows the line could take them as commands.
        var printable = text.Take(MaxLineLength).Select(letter => char.IsControl(letter) ? ' ' : letter);
        EngineLog.Say(string.Concat(printable));
    }
}
