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
    private const char Inner = '*';

    private static readonly GameObjectTransform one = new();

    public string Serialize(object? value, TransformContext? context) =>
        string.Join('|', ((SceneObject?[])value!).Select(item => one.Serialize(item, context) ?? InnerName(item)));

    public object Deserialize(string value, TransformContext? context) => Array.ConvertAll(value.Split('|'), piece => piece switch
    {
        "" => null,
        [Inner, ..] => (context?.Original as SceneObject?[])?.FirstOrDefault(item => InnerName(item) == piece),
        _ => (SceneObject?)one.Deserialize(piece, context),
    });

    public bool IsWorthKeeping(string text, TransformContext context) => false;

    private static string? InnerName(SceneObject? item) =>
        item is { IsAlive: true } && item.GetComponent<BlockContext>()?.BlockGuidManager?.GetGuid(item) is { } guid ? Inner + guid : null;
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

    /// <summary>Replaces a trigger that can't be found, and never fires.</summary>
    private ITrigger Inert() => type == typeof(Trigger) ? new Trigger(null, "lol") : new ValueTrigger<float>(null, "lol");

    private static ITrigger? Find(string[] pieces, TransformContext? context)
    {
        if (pieces[0] == "" || context?.GuidManager?.GetGameObject(pieces[0]) is not { } block) return null;
        var fragment = FragmentsOf(block, pieces[1]).ElementAtOrDefault(pieces.ElementAtOrDefault(3).ToInt());
        return fragment?.Triggers.FirstOrDefault(trigger => trigger.Name == pieces[2]);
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
