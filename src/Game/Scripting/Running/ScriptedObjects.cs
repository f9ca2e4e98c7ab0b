using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Scripting;

/// <summary>Makes and rearranges objects for scripts, within what a level can hold.</summary>
internal static class ScriptedObjects
{
    /// <summary>This many components count as one object, so that an object with very many of them counts as several.</summary>
    private const int PartsOfAnObject = 10;

    /// <summary>How many objects each copied one counts as. Copying is slower than loading, and may all happen in one frame.</summary>
    public const int CopyWeight = 2;

    public static SceneObject Copy(SceneObject original, ScriptRuntime script)
    {
        var parts = original.GetComponentsInChildren<Component>(includeInactive: true);
        foreach (var skin in parts.OfType<GameEntity>().Select(marble => marble.Skin).OfType<Skin>().Where(skin => skin.IsAlive).ToList())
            parts.AddRange(skin.GetComponentsInChildren<Component>(includeInactive: true));
        script.Spend(ScriptLimits.HeavyStep + parts.Count);
        var objects = Math.Max(parts.Count(part => part is Transform), parts.Count / PartsOfAnObject)
            + BlockWeight.OfAdded(parts.OfType<BlockFragment>().Where(fragment => fragment is not ScriptGraphFragment));
        var weight = BlockWeight.Of(parts, objects);
        weight = weight with { Objects = CopyWeight * weight.Objects };
        Demand(weight);

        using var hold = Waking.HoldBack();
        var copy = Copies.Make(original);
        if (original.Transform.Parent is not null) copy.Transform.StandLike(original.Transform);
        LeaveTheRaceBehind(original, copy);
        if (copy.GetComponent<EnableOnTrigger>() is { } toggle)
        {
            // The original may be hidden from the start; its copies are not.
            EngineObject.DestroyNow(toggle);
            copy.Active = true;
        }

        weight.DrawFor(copy);
        return copy;
    }

    public static Light MakeLight(Engine.Graphics.LightType type, float range, ScriptRuntime script)
    {
        script.Spend(ScriptLimits.HeavyStep);
        var weight = new BlockWeight(0, Lights: 1);
        Demand(weight);
        var light = new SceneObject($"{type} Light").AddComponent<Light>();
        weight.DrawFor(light);
        light.Type = type;
        light.Range = float.IsFinite(range) ? range : 0;
        return light;
    }

    /// <summary>Adds a component. For a general type, such as Collider, scripts get the simplest component of that type.</summary>
    public static Component AddPart(SceneObject host, Type kind, ScriptRuntime script)
    {
        if (kind == typeof(Transform)) return host.Transform;
        script.Spend(ScriptLimits.HeavyStep);
        if (host.Components.Count >= ScriptLimits.MostParts)
            throw new ScriptLimitException($"Its block has {ScriptLimits.MostParts} parts.");
        var weight = new BlockWeight(1);
        Demand(weight);

        var part = host.AddComponent(
            kind == typeof(Collider) ? typeof(BoxCollider) : kind == typeof(Renderer) ? typeof(MeshRenderer) : kind);
        weight.DrawFor(part);
        if (part is AudioSource source) source.Group = SoundManager.Instance?.EffectsGroup;
        return part;
    }

    /// <returns>The number of steps that this counts as.</returns>
    public static int Hang(Transform child, Transform? parent, bool keepWorld)
    {
        var depth = parent?.GetParents(includeItself: true).Count() ?? 0;
        var steps = depth;
        for (List<Transform> row = [child]; row.Count > 0; row = [.. row.SelectMany(Children)])
        {
            steps += row.Count;
            if (++depth > ScriptLimits.DeepestHierarchy)
                throw new ScriptLimitException($"It nests objects more than {ScriptLimits.DeepestHierarchy} deep.");
        }

        child.SetParent(parent, keepWorld);
        return steps + ScriptLimits.HeavyStep;
    }

    /// <summary>Keeps a copy out of the race. There is one race, and one marble for each player, so copied marbles just roll.</summary>
    private static void LeaveTheRaceBehind(SceneObject original, SceneObject copy)
    {
        foreach (var race in copy.GetComponentsInChildren<GameplayManager>(includeInactive: true))
            EngineObject.DestroyNow(race.SceneObject);

        var marbles = original.GetComponentsInChildren<GameEntity>(includeInactive: true)
            .Zip(copy.GetComponentsInChildren<GameEntity>(includeInactive: true));
        foreach (var (marble, twin) in marbles)
        {
            if (marble.Owner is null) continue;
            twin.SceneObject.Tag = Tags.None;
            if (marble.Skin is { IsAlive: true } skin) Wear(skin, twin.Transform);
            foreach (var part in twin.SceneObject.GetComponentsInChildren<Component>(includeInactive: true))
                if (part is not Gravity && part.GetType().Assembly == typeof(GameEntity).Assembly) EngineObject.DestroyNow(part);
        }
    }

    /// <summary>
    /// Copies a marble's skin, because the marble itself draws nothing. Position and size are set here, since at the start of a race the
    /// skin hasn't taken them over yet.
    /// </summary>
    private static void Wear(Skin skin, Transform marble)
    {
        var look = Copies.Make(skin.SceneObject).Transform;
        look.Position = marble.Position + skin.positionOffset;
        if (skin.syncScale) look.LocalScale = Vector3.Scale(marble.LocalScale, skin.scaleMultiplier);
        look.SetParent(marble, keepWorld: true);
    }

    private static IEnumerable<Transform> Children(Transform parent) => Enumerable.Range(0, parent.ChildCount).Select(parent.GetChild);

    private static void Demand(BlockWeight weight)
    {
        if (weight.Lacking is { } kind)
            throw new ScriptLimitException($"It makes the level too large. ({kind}: at most {LevelBudget.Limit(kind)})");
    }
}
