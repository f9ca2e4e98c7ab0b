using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Returns the marble of a player. If there is none, the output doesn't change. It's initially null.</summary>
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

/// <summary>Returns the marble that is nearest to an object. Differences in height are ignored.</summary>
public sealed class ClosestEntity : EntityBase
{
    [Input] public Transform? closestTo;
    [Output] public SceneObject? entity;

    public override void Run()
    {
        var origin = Require(closestTo).Position.FromXZ();
        GameEntity? nearest = null;
        foreach (var marble in entities)
            if (marble.IsAlive && (nearest is null || DistanceTo(marble) < DistanceTo(nearest))) nearest = marble;
        entity = nearest?.SceneObject ?? throw new InvalidOperationException("There are no marbles.");

        float DistanceTo(GameEntity marble) => (marble.Transform.Position.FromXZ() - origin).Length;
    }
}

/// <summary>Writes a value to the standard output and the log, for debugging.</summary>
public sealed class Print : EntityBase
{
    private const int MaxLineLength = 500;

    [Input] public object? @object;

    public override void Run()
    {
        SpendSteps(ScriptLimits.HeavyWorkSteps);
        var text = Convert.ToString(Require(@object), System.Globalization.CultureInfo.InvariantCulture) ?? "";

        // Replace control characters, because the terminal that shows the line could interpret them as commands.
        var printable = text.Take(MaxLineLength).Select(letter => char.IsControl(letter) ? ' ' : letter);
        EngineLog.Say(string.Concat(printable));
    }
}
