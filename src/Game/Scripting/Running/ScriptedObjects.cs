using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Scripting;

/// <summary>Creates, copies and reparents objects for scripts. Enforces the level's budget and the limits for scripts.</summary>
internal static class ScriptedObjects
{
    /// <summary>In the level's budget, this many components count as one object, even if they all belong to the same object.</summary>
    private const int ComponentsPerObject = 10;

    /// <summary>
    /// Copied objects count this many times in the level's budget. Copying is slower than loading, and scripts may copy many objects in one
    /// frame.
    /// </summary>
    public const int CopyWeight = 2;

    /// <summary>Copies an object with its children. Throws if the level's budget doesn't suffice.</summary>
    public static SceneObject Copy(SceneObject original, ScriptRuntime script)
    {
        var components = FindComponentsToCopy(original);
        script.SpendSteps(ScriptLimits.HeavyWorkSteps + components.Count);
        var weight = WeightOfCopy(components);
        ThrowIfTooLarge(weight);

        // Awake() must not be called before the components that belong to the race are removed.
        using var hold = Waking.DeferAwake();
        var copy = Copies.Make(original);

        // The copy has no parent. If the original has one, the copied local pose has to be replaced with the world pose.
        if (original.Transform.Parent is not null) copy.Transform.CopyWorldPose(original.Transform);
        RemoveFromRace(original, copy);
        if (copy.GetComponent<EnableOnTrigger>() is { } toggle)
        {
            // The original may be hidden until a trigger shows it. The copy is always visible.
            EngineObject.DestroyNow(toggle);
            copy.Active = true;
        }

        weight.ReserveFor(copy);
        return copy;
    }

    public static Light MakeLight(Engine.Graphics.LightType type, float range, ScriptRuntime script)
    {
        script.SpendSteps(ScriptLimits.HeavyWorkSteps);
        var weight = new BlockWeight(0, Lights: 1);
        ThrowIfTooLarge(weight);
        var light = new SceneObject($"{type} Light").AddComponent<Light>();
        weight.ReserveFor(light);
        light.Type = type;
        light.Range = float.IsFinite(range) ? range : 0;
        return light;
    }

    /// <summary>Adds a component. For the abstract types Collider and Renderer, adds a simple component of that type.</summary>
    public static Component AddComponent(SceneObject host, Type type, ScriptRuntime script)
    {
        if (type == typeof(Transform)) return host.Transform;
        script.SpendSteps(ScriptLimits.HeavyWorkSteps);
        if (host.Components.Count >= ScriptLimits.MaxComponents)
            throw new ScriptLimitException($"Its block has {ScriptLimits.MaxComponents} parts.");
        var weight = new BlockWeight(1);
        ThrowIfTooLarge(weight);

        if (type == typeof(Collider)) type = typeof(BoxCollider);
        if (type == typeof(Renderer)) type = typeof(MeshRenderer);
        var component = host.AddComponent(type);
        weight.ReserveFor(component);
        if (component is AudioSource source) source.Group = SoundManager.Instance?.EffectsGroup;
        return component;
    }

    /// <summary>Sets the parent of an object. Throws if the hierarchy would get too deep.</summary>
    public static void SetParent(Transform child, Transform? parent, bool keepWorld, ScriptRuntime? script)
    {
        var depth = parent?.GetParents(includeItself: true).Count() ?? 0;
        var affectedObjects = depth;
        List<Transform> generation = [child];
        while (generation.Count > 0)
        {
            affectedObjects += generation.Count;
            depth++;
            if (depth > ScriptLimits.MaxHierarchyDepth)
                throw new ScriptLimitException($"It nests objects more than {ScriptLimits.MaxHierarchyDepth} deep.");
            generation = [.. generation.SelectMany(ChildrenOf)];
        }

        child.SetParent(parent, keepWorld);
        script?.SpendSteps(affectedObjects + ScriptLimits.HeavyWorkSteps);
    }

    /// <summary>Returns all components of an object and its children, including the skins of marbles, which are separate objects.</summary>
    private static List<Component> FindComponentsToCopy(SceneObject original)
    {
        var components = original.GetComponentsInChildren<Component>(includeInactive: true);
        var skins = components.OfType<GameEntity>().Select(marble => marble.Skin).OfType<Skin>().Where(skin => skin.IsAlive).ToList();
        foreach (var skin in skins) components.AddRange(skin.GetComponentsInChildren<Component>(includeInactive: true));
        return components;
    }

    private static BlockWeight WeightOfCopy(List<Component> components)
    {
        var objects = Math.Max(components.Count(component => component is Transform), components.Count / ComponentsPerObject);
        var fragments = components.OfType<BlockFragment>().Where(fragment => fragment is not ScriptGraphFragment);
        var weight = BlockWeight.Of(components, objects + BlockWeight.ObjectsOfAddedFragments(fragments));
        return weight with { Objects = CopyWeight * weight.Objects };
    }

    /// <summary>
    /// Removes the components and objects of a copy that belong to the race. Copied marbles still roll, but belong to no player.
    /// </summary>
    private static void RemoveFromRace(SceneObject original, SceneObject copy)
    {
        foreach (var race in copy.GetComponentsInChildren<GameplayManager>(includeInactive: true))
            EngineObject.DestroyNow(race.SceneObject);

        var marbles = original.GetComponentsInChildren<GameEntity>(includeInactive: true);
        var copiedMarbles = copy.GetComponentsInChildren<GameEntity>(includeInactive: true);
        foreach (var (marble, copiedMarble) in marbles.Zip(copiedMarbles))
        {
            // Enemies are entities without an owner. Their copies stay complete.
            if (marble.Owner is null) continue;
            copiedMarble.SceneObject.Tag = Tags.None;
            if (marble.Skin is { IsAlive: true } skin) CopySkin(skin, copiedMarble.Transform);

            // Marbles only need the engine's components and Gravity to roll. All others belong to the race.
            foreach (var component in copiedMarble.SceneObject.GetComponentsInChildren<Component>(includeInactive: true))
            {
                var isOfGame = component.GetType().Assembly == typeof(GameEntity).Assembly;
                if (isOfGame && component is not Gravity) EngineObject.DestroyNow(component);
            }
        }
    }

    /// <summary>
    /// Copies the skin of a marble, because the marble itself is invisible. Sets its position and scale, which the original skin may not
    /// have taken over from its marble yet.
    /// </summary>
    private static void CopySkin(Skin skin, Transform marble)
    {
        var copy = Copies.Make(skin.SceneObject).Transform;
        copy.Position = marble.Position + skin.positionOffset;
        if (skin.syncScale) copy.LocalScale = Vector3.Scale(marble.LocalScale, skin.scaleMultiplier);
        copy.SetParent(marble, keepWorld: true);
    }

    private static IEnumerable<Transform> ChildrenOf(Transform parent) => Enumerable.Range(0, parent.ChildCount).Select(parent.GetChild);

    private static void ThrowIfTooLarge(BlockWeight weight)
    {
        if (weight.Lacking is { } lackingKind)
            throw new ScriptLimitException($"It makes the level too large. ({lackingKind}: at most {LevelBudget.Limit(lackingKind)})");
    }
}
