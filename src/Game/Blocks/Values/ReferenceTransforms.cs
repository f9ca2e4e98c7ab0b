using Rollendra.Engine.Graphics;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Blocks;

/// <summary>Another block, by its GUID.</summary>
internal sealed class GameObjectTransform : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context) =>
        value is SceneObject item && item.IsAlive ? context?.GuidManager?.GetGuid(item) : null;

    public object? Deserialize(string value, TransformContext? context) => context?.GuidManager?.GetGameObject(value);
}

internal sealed class GameObjectsTransform : ITransformAttribute
{
    private static readonly GameObjectTransform one = new();

    public string Serialize(object? value, TransformContext? context) =>
        string.Join('|', ((SceneObject?[])value!).Select(item => one.Serialize(item, context)));

    public object Deserialize(string value, TransformContext? context) =>
        Array.ConvertAll(value.Split('|'), piece => piece == "" ? null : (SceneObject?)one.Deserialize(piece, context));
}

/// <summary>A component of another block, by that block's GUID.</summary>
internal sealed class ComponentTransform(Type type) : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context) =>
        value is Component component && component.IsAlive ? context?.GuidManager?.GetGuid(component.SceneObject) : null;

    public object? Deserialize(string value, TransformContext? context) =>
        value == "" ? null : context?.GuidManager?.GetGameObject(value)?.GetComponent(type);
}

/// <summary>A trigger of another block, by that block's GUID, the fragment's class and the trigger's name.</summary>
internal sealed class TriggerTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context)
    {
        var trigger = (ITrigger)value!;
        if (trigger.Component is not { IsAlive: true } fragment) return "";
        return $"{context?.GuidManager?.GetGuid(fragment.SceneObject)}#{fragment.GetType().Name}#{trigger.Name}";
    }

    public object? Deserialize(string value, TransformContext? context)
    {
        if (value == "") return null;
        var pieces = value.Split('#');
        if (pieces.Length < 3) throw new FormatException($"[{value}] names no trigger.");
        return Find(pieces[0], pieces[1], pieces[2], context) ?? new ValueTrigger<float>(null, "lol");
    }

    private static ITrigger? Find(string guid, string fragmentClass, string name, TransformContext? context)
    {
        var block = guid == "" ? null : context?.GuidManager?.GetGameObject(guid);
        var fragment = block?.GetComponents<BlockFragment>()
            .Find(fragment => fragment.GetType().Name.Equals(fragmentClass, StringComparison.OrdinalIgnoreCase));
        return fragment?.Triggers.FirstOrDefault(trigger => trigger.Name == name);
    }
}

/// <summary>Only the name; who uses the script looks it up.</summary>
internal sealed class ScriptTransform : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context) => ((Script)value!).Name;

    public object Deserialize(string value, TransformContext? context) => new Script { Name = value };
}

/// <summary>A material of the level, by its name.</summary>
internal sealed class MaterialTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => ((Material)value!).Name;

    public object? Deserialize(string value, TransformContext? context) => context?.MaterialManager?.GetMaterial(value);
}
