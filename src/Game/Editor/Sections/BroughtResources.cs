using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Editor;

/// <summary>
/// Blocks may leave a group that has materials, scripts and files of its own. This copies what they use, so that they look and work as
/// before. Nothing in the new place is replaced. If a name is taken, the copy gets another one.
/// </summary>
/// <param name="takenNames">The names of materials in other blocks. A copy with such a name would change how those blocks look.</param>
internal sealed class BroughtResources(ResourceManager from, ResourceManager to, IEnumerable<string> takenNames)
{
    private readonly Dictionary<Material, Material> materials = [];
    private readonly Dictionary<string, string> files = [];
    private readonly HashSet<string> taken = new(takenNames, NameComparer.Instance);

    /// <summary>
    /// The attributes of the blocks that now use the resources of the new place. Inner groups with resources of their own keep those, so
    /// their attributes aren't included.
    /// </summary>
    private readonly HashSet<IBlockAttribute> moved = [];

    /// <summary>
    /// The names of the materials, scripts and files that a group's blocks use and would lack in another level. The group's own attributes
    /// are skipped: they only repeat values of its blocks, which may come from resources that the group brings along.
    /// </summary>
    public static List<string> UsedBy(SceneObject group, ResourceManager resources) =>
    [
        .. group.GetComponentsInChildren<BlockFragment>()
            .Where(fragment => fragment.SceneObject != group && fragment.GetComponent<BlockContext>()?.ResourceManager == resources)
            .SelectMany(fragment => fragment.Attributes)
            .SelectMany(attribute => NamesIn(attribute, resources))
            .Distinct().Order(StringComparer.OrdinalIgnoreCase),
    ];

    /// <param name="root">The placed group that the blocks leave, or the one block itself.</param>
    public void BringFor(List<SceneObject> blocks, SceneObject root)
    {
        // Goes surface by surface, because one attribute of a group may stand for several materials. Only shown materials are copied.
        foreach (var painted in root.GetComponentsInChildren<RendererFragment>(includeInactive: true)) painted.Exchange(Bring);
        foreach (var group in root.GetComponentsInChildren<CompositeRenderFragment>(includeInactive: true))
            group.Exchange(material => materials.GetValueOrDefault(material, material));

        // All blocks change their resources first: a new path below loads its file at once, and a model then repaints its whole group.
        foreach (var context in root.GetComponentsInChildren<BlockContext>(includeInactive: true))
            if (context.ResourceManager == from) Move(context);

        // Errors are logged for each value, so that one file that can't be read doesn't stop the others.
        foreach (var fragment in blocks.SelectMany(block => block.GetComponents<BlockFragment>()))
            foreach (var attribute in fragment.Attributes.Where(attribute => !attribute.ReadOnly).SelectMany(fragment.InnerOf).ToList())
                if (Bring(attribute) is { } value) BuilderUi.LogError(() => attribute.Value = value);
    }

    private void Move(BlockContext context)
    {
        context.ResourceManager = to;
        foreach (var fragment in context.SceneObject.GetComponents<BlockFragment>())
        {
            fragment.Setup(to.MaterialProvider, to.ScriptProvider, context.BlockGuidManager, context.Logger);
            moved.UnionWith(fragment.Attributes);
            if (fragment is RendererFragment painted) painted.UseLevelMaterials();
        }
    }

    /// <summary>Returns null for a value that can stay as it is.</summary>
    private object? Bring(IBlockAttribute attribute) => attribute.Value switch
    {
        Material material => Bring(material),
        _ when !moved.Contains(attribute) => null,
        Script { Name: { } script } => new Script { Name = BringScript(script) },
        string path when IsPath(attribute) => BringFile(path),
        _ => null,
    };

    private static IEnumerable<string> NamesIn(IBlockAttribute attribute, ResourceManager resources) => attribute.Value switch
    {
        // Skips surfaces with their template's material, because each level decides how that looks, and materials that an inner group owns.
        MaterialMap[] places => places
            .Where(place => place.Name != place.Key && ReferenceEquals(resources.MaterialProvider.GetMaterial(place.Name), place.Material))
            .Select(place => place.Name).Where(name => !NewLevelContent.HasMaterial(name)),
        Material { Name: { } name } => NewLevelContent.HasMaterial(name) ? [] : [name],
        Script { Name: { Length: > 0 } script } => [script],
        string path when IsPath(attribute) && Find(resources, path) is not null => [path],
        _ => [],
    };

    private static bool IsPath(IBlockAttribute attribute) =>
        (attribute.Modifier & (AttributeModifier.ResourcePath | AttributeModifier.ResourceAudio)) != 0;

    private Material Bring(Material material)
    {
        if (materials.TryGetValue(material, out var known)) return known;
        var record = from.MaterialProvider.MaterialsMap.FirstOrDefault(entry => ReferenceEquals(entry.Value, material)).Key;
        return materials[material] = record is null ? material : Bring(record);
    }

    private Material Bring(LevelMaterial record)
    {
        var copy = record.Clone();
        foreach (var property in copy.Properties)
            if (property.Value is LevelMaterialTexture { Path.Length: > 0 } texture)
                property.Value = texture with { Path = BringFile(texture.Path) };

        var there = to.MaterialProvider.MaterialsMap;
        for (copy.Name ??= ""; ; copy.Name = NextName(copy.Name))
        {
            var (same, shown) = there.FirstOrDefault(entry => entry.Key.Name == copy.Name);
            if (same is not null && JsonUtils.ToJson(same) == JsonUtils.ToJson(copy)) return shown;
            if (same is null && !IsTaken(copy.Name)) break;
        }

        to.MaterialProvider.Add(copy);
        return there[copy];
    }

    private bool IsTaken(string name) =>
        taken.Contains(name) || to.MaterialProvider.KnownNames.Contains(name, NameComparer.Instance);

    private string BringScript(string name)
    {
        if (!from.ScriptProvider.Scripts.TryGetValue(name, out var script)) return name;
        foreach (var sound in script.Nodes.Select(node => node.Value).OfType<string>())
            if (Find(to, sound) is null) BringFile(sound);

        var brought = Path.GetFileNameWithoutExtension(BringFile($"scripts/{name}.json"));
        if (!to.ScriptProvider.Scripts.ContainsKey(brought)) to.ScriptProvider.Load();
        return brought;
    }

    /// <summary>Copies a file and returns its path in the new place. If there is no such file, the path stays the same.</summary>
    private string BringFile(string path)
    {
        if (files.TryGetValue(path, out var known)) return known;
        if (Find(from, path) is not { } source) return path;

        var content = PlainFile.Read(source);
        var target = SafePath.ReallyInside(to.Path, path);
        while (File.Exists(target) && !content.AsSpan().SequenceEqual(PlainFile.Read(target)))
        {
            var name = NextName(Path.GetFileNameWithoutExtension(target)) + Path.GetExtension(target);
            target = Path.Combine(Path.GetDirectoryName(target)!, name);
        }

        if (!File.Exists(target)) SafeFile.Write(target, content);
        return files[path] = Path.GetRelativePath(to.Path, target).Replace('\\', '/');
    }

    /// <summary>Counts up one by one, so that the copy that an earlier block has brought along is found and used again.</summary>
    private static string NextName(string name) => Utils.AlternativeName([name], name);

    /// <summary>Returns null unless the text is the path of a file in the folder. It may be any text, or lead out of the folder.</summary>
    private static string? Find(ResourceManager resources, string path)
    {
        try
        {
            return SafePath.ReallyInside(resources.Path, path) is var file && File.Exists(file) ? file : null;
        }
        catch (Exception error) when (error is ArgumentException or UnauthorizedAccessException or IOException)
        {
            return null;
        }
    }
}
