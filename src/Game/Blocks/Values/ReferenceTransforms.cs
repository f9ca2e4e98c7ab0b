using Rollendra.Engine.Graphics;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Blocks;

/// <summary>Another block, by its GUID.</summary>
internal sealed class GameObjectTransform : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context) =>
        value is SceneObject item && item.IsAlive ? context?.GuidManager?.GetGuid(item) : null;

    public object? Deserialize(string value, TransformContext? context) => value == "" ? null : context?.GuidManager?.GetGameObject(value);

    public bool IsWorthKeeping(string text, TransformContext context) => Exists(text, context);

    /// <summary>Whether the block is there, perhaps as a placeholder for one that can't be built. A deleted block never returns.</summary>
    public static bool Exists(string guid, TransformContext context) => guid != "" && context.GuidManager?.GetGameObject(guid) != null;
}

/// <summary>A list of other blocks. If a group offers the list as its own, it may also contain blocks from inside the group.</summary>
internal sealed class GameObjectsTransform : ITransformAttribute
{
    /// <summary>Prefix of a GUID that is only valid inside a group. Its block is looked up in the attribute's value so far.</summary>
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

/// <summary>A component of another block, by that block's GUID.</summary>
internal sealed class ComponentTransform(Type type) : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context) =>
        value is Component component && component.IsAlive ? context?.GuidManager?.GetGuid(component.SceneObject) : null;

    public object? Deserialize(string value, TransformContext? context) =>
        value == "" ? null : context?.GuidManager?.GetGameObject(value)?.GetComponent(type);

    public bool IsWorthKeeping(string text, TransformContext context) => GameObjectTransform.Exists(text, context);
}

/// <summary>
/// A trigger of another block, by that block's GUID, the fragment's class and the trigger's name. A number follows if the block has
/// fragments of that class before this one.
/// </summary>
internal sealed class TriggerTransform(Type type) : ITransformAttribute
{
    public string? Serialize(object? value, TransformContext? context)
    {
        var trigger = (ITrigger)value!;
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
        return Find(pieces, context) ?? Inert();
    }

    public bool IsWorthKeeping(string text, TransformContext context) => GameObjectTransform.Exists(text.Split('#')[0], context);

    /// <summary>Stands for a trigger that can't be found. It never fires, and its name is neither shown nor stored.</summary>
    private ITrigger Inert() => type == typeof(Trigger) ? new Trigger(null, "lol") : new ValueTrigger<float>(null, "lol");

    private static ITrigger? Find(string[] pieces, TransformContext? context)
    {
        var (guid, fragmentClass, name) = (pieces[0], pieces[1], pieces[2]);
        if (guid == "" || context?.GuidManager?.GetGameObject(guid) is not { } block) return null;

        // Without a number, the first fragment of the class is meant.
        var index = pieces.ElementAtOrDefault(3).ToInt();
        var fragment = FragmentsOf(block, fragmentClass).ElementAtOrDefault(index);
        return fragment?.Triggers.FirstOrDefault(trigger => trigger.Name == name);
    }

    private static List<BlockFragment> FragmentsOf(SceneObject block, string fragmentClass) => block.GetComponents<BlockFragment>()
        .FindAll(fragment => fragment.GetType().Name.Equals(fragmentClass, StringComparison.OrdinalIgnoreCase));
}

/// <summary>Stores only the name. Whoever uses the value looks up the script.</summary>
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
