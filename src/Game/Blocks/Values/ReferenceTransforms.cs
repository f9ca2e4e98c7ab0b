using Rollendra.Engine.Graphics;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Blocks;

/// <summary>Stores a reference to another block as the block's GUID.</summary>
internal sealed class GameObjectTransform : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context) =>
        value is SceneObject item && item.IsAlive ? context?.GuidManager?.GetGuid(item) : null;

    public object? Deserialize(string value, TransformContext? context) => value == "" ? null : context?.GuidManager?.GetGameObject(value);

    public bool IsWorthKeeping(string text, TransformContext context) => Exists(text, context);

    /// <summary>Whether a block has this GUID. It may be a placeholder for a block that can't be built.</summary>
    public static bool Exists(string guid, TransformContext context) => guid != "" && context.GuidManager?.GetGameObject(guid) != null;
}

/// <summary>Stores references to several blocks. If a group exposes the list, it may also contain blocks inside the group.</summary>
internal sealed class GameObjectsTransform : ITransformAttribute
{
    /// <summary>Marks the GUID of a block inside the group. The block is looked up in the attribute's current value.</summary>
    private const char InnerPrefix = '*';

    private static readonly GameObjectTransform singleBlock = new();

    public string Serialize(object? value, TransformContext? context) =>
        string.Join('|', ((SceneObject?[])value!).Select(item => singleBlock.Serialize(item, context) ?? InnerText(item)));

    public object Deserialize(string value, TransformContext? context) => Array.ConvertAll(value.Split('|'), piece => piece switch
    {
        "" => null,
        [InnerPrefix, ..] => (context?.Original as SceneObject?[])?.FirstOrDefault(item => InnerText(item) == piece),
        _ => (SceneObject?)singleBlock.Deserialize(piece, context),
    });

    public bool IsWorthKeeping(string text, TransformContext context) => false;

    private static string? InnerText(SceneObject? item) =>
        item is { IsAlive: true } && item.GetComponent<BlockContext>()?.BlockGuidManager?.GetGuid(item) is { } guid
            ? InnerPrefix + guid
            : null;
}

/// <summary>Stores a reference to a component of another block as the block's GUID.</summary>
internal sealed class ComponentTransform(Type type) : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context) =>
        value is Component component && component.IsAlive ? context?.GuidManager?.GetGuid(component.SceneObject) : null;

    public object? Deserialize(string value, TransformContext? context) =>
        value == "" ? null : context?.GuidManager?.GetGameObject(value)?.GetComponent(type);

    public bool IsWorthKeeping(string text, TransformContext context) => GameObjectTransform.Exists(text, context);
}

/// <summary>
/// Stores a reference to a trigger as "guid#fragmentClass#triggerName". If the block has several fragments of that class, "#index" follows
/// for all except the first.
/// </summary>
internal sealed class TriggerTransform(Type type) : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context)
    {
        var trigger = (ITrigger)value!;

        // A placeholder for a missing trigger is stored as "not connected". A trigger of a deleted block isn't stored at all.
        if (trigger.Component is not { } fragment) return "";
        var guid = fragment.IsAlive ? context?.GuidManager?.GetGuid(fragment.SceneObject) : null;
        if (guid is null) return null;

        var fragmentClass = fragment.GetType().Name;
        var index = FragmentsOf(fragment.SceneObject, fragmentClass).IndexOf(fragment);
        return $"{guid}#{fragmentClass}#{trigger.Name}" + (index > 0 ? $"#{index}" : "");
    }

    public object? Deserialize(string value, TransformContext? context)
    {
        if (value == "") return null;
        var pieces = value.Split('#');
        if (pieces.Length < 3) throw new FormatException($"[{value}] names no trigger.");
        return Find(pieces, context) ?? CreatePlaceholder();
    }

    public bool IsWorthKeeping(string text, TransformContext context) => GameObjectTransform.Exists(text.Split('#')[0], context);

    /// <summary>Creates a placeholder for a missing trigger. It never fires, and its name is neither shown nor stored.</summary>
    private ITrigger CreatePlaceholder() => type == typeof(Trigger) ? new Trigger(null, "lol") : new ValueTrigger<float>(null, "lol");

    private static ITrigger? Find(string[] pieces, TransformContext? context)
    {
        var (guid, fragmentClass, name) = (pieces[0], pieces[1], pieces[2]);
        if (guid == "" || context?.GuidManager?.GetGameObject(guid) is not { } block) return null;

        // The index is omitted for the first fragment of the class.
        var index = pieces.ElementAtOrDefault(3).ToInt();
        var fragment = FragmentsOf(block, fragmentClass).ElementAtOrDefault(index);
        return fragment?.Triggers.FirstOrDefault(trigger => trigger.Name == name);
    }

    private static List<BlockFragment> FragmentsOf(SceneObject block, string fragmentClass) => block.GetComponents<BlockFragment>()
        .FindAll(fragment => fragment.GetType().Name.Equals(fragmentClass, StringComparison.OrdinalIgnoreCase));
}

/// <summary>Stores only the script's name. The script itself is looked up where it is used.</summary>
internal sealed class ScriptTransform : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context) => ((Script)value!).Name;

    public object Deserialize(string value, TransformContext? context) => new Script { Name = value };
}

/// <summary>Stores a reference to a material of the level as its name.</summary>
internal sealed class MaterialTransform : ITransformAttribute
{
    public string Serialize(object? value, TransformContext? context) => ((Material)value!).Name;

    public object? Deserialize(string value, TransformContext? context) => context?.MaterialManager?.GetMaterial(value);
}
