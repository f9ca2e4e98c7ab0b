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
    /// <summary>The copies by their originals.</summary>
    private readonly Dictionary<Material, Material> copiedMaterials = [];

    /// <summary>The paths of the copies by those of the originals.</summary>
    private readonly Dictionary<string, string> copiedFiles = [];
    private readonly HashSet<string> taken = new(takenNames, NameComparer.Instance);

    /// <summary>
    /// The attributes of the blocks that now use the resources of the new place. Inner groups with resources of their own keep those, so
    /// their attributes aren't included.
    /// </summary>
    private readonly HashSet<IBlockAttribute> movedAttributes = [];

    /// <summary>
    /// The names of the materials, scripts and files that a group's blocks use and would lack in another level. The group's own attributes
    /// are skipped: they only repeat values of its blocks, which may come from resources that the group brings along.
    /// </summary>
    public static List<string> UsedBy(SceneObject group, ResourceManager resources)
    {
        var fragments = group.GetComponentsInChildren<BlockFragment>()
            .Where(fragment => fragment.SceneObject != group && fragment.GetComponent<BlockContext>()?.ResourceManager == resources);
        var names = fragments.SelectMany(fragment => fragment.Attributes).SelectMany(attribute => NamesIn(attribute, resources));
        return [.. names.Distinct().Order(StringComparer.OrdinalIgnoreCase)];
    }

    /// <summary>Copies the materials, scripts and files that blocks use to the place where the blocks go.</summary>
    /// <param name="root">The placed group that the blocks leave, or the one block itself.</param>
    public void CopyResourcesOf(List<SceneObject> blocks, SceneObject root)
    {
        // Goes surface by surface, because one attribute of a group may stand for several materials. Only shown materials are copied.
        foreach (var painted in root.GetComponentsInChildren<RendererFragment>(includeInactive: true)) painted.Exchange(CopyMaterial);
        foreach (var group in root.GetComponentsInChildren<CompositeRenderFragment>(includeInactive: true))
            group.Exchange(material => copiedMaterials.GetValueOrDefault(material, material));

        // All blocks change their resources first: a new path below loads its file at once, and a model then repaints its whole group.
        foreach (var context in root.GetComponentsInChildren<BlockContext>(includeInactive: true))
            if (context.ResourceManager == from) UseNewResources(context);

        foreach (var fragment in blocks.SelectMany(block => block.GetComponents<BlockFragment>()))
        {
            var attributes = fragment.Attributes.Where(attribute => !attribute.ReadOnly).SelectMany(fragment.InnerOf).ToList();
            foreach (var attribute in attributes)
            {
                var newValue = CopyResourceIn(attribute);

                // Errors are logged for each value, so that one file that can't be read doesn't stop the others.
                if (newValue is not null) BuilderUi.LogError(() => attribute.Value = newValue);
            }
        }
    }

    /// <summary>Lets a block look for its materials, scripts and files in the new place.</summary>
    private void UseNewResources(BlockContext context)
    {
        context.ResourceManager = to;
        foreach (var fragment in context.SceneObject.GetComponents<BlockFragment>())
        {
            fragment.Setup(to.MaterialProvider, to.ScriptProvider, context.BlockGuidManager, context.Logger);
            movedAttributes.UnionWith(fragment.Attributes);
            if (fragment is RendererFragment painted) painted.UseLevelMaterials();
        }
    }

    /// <summary>Copies what an attribute refers to, and returns its new value; null for a value that can stay as it is.</summary>
    private object? CopyResourceIn(IBlockAttribute attribute) => attribute.Value switch
    {
        Material material => CopyMaterial(material),
        _ when !movedAttributes.Contains(attribute) => null,
        Script { Name: { } script } => new Script { Name = CopyScript(script) },
        string path when IsPath(attribute) => CopyFile(path),
        _ => null,
    };

    private static IEnumerable<string> NamesIn(IBlockAttribute attribute, ResourceManager resources) => attribute.Value switch
    {
        MaterialMap[] surfaces => NamesIn(surfaces, resources),
        Material { Name: { } name } => NewLevelContent.HasMaterial(name) ? [] : [name],
        Script { Name: { Length: > 0 } script } => [script],
        string path when IsPath(attribute) && Find(resources, path) is not null => [path],
        _ => [],
    };

    /// <summary>The names of the materials that an author has chosen for a block and that not every level has.</summary>
    private static IEnumerable<string> NamesIn(MaterialMap[] surfaces, ResourceManager resources)
    {
        foreach (var surface in surfaces)
        {
            // Each level decides how the template's own material looks.
            var hasTemplateMaterial = surface.Name == surface.Key;
            if (hasTemplateMaterial || NewLevelContent.HasMaterial(surface.Name)) continue;

            // An inner group may own another material of the same name.
            if (ReferenceEquals(resources.MaterialProvider.GetMaterial(surface.Name), surface.Material)) yield return surface.Name;
        }
    }

    private static bool IsPath(IBlockAttribute attribute) =>
        (attribute.Modifier & (AttributeModifier.ResourcePath | AttributeModifier.ResourceAudio)) != 0;

    /// <summary>Returns the material itself if it doesn't belong to the old resources.</summary>
    private Material CopyMaterial(Material material)
    {
        if (copiedMaterials.TryGetValue(material, out var earlierCopy)) return earlierCopy;

        var record = from.MaterialProvider.MaterialsMap.FirstOrDefault(entry => ReferenceEquals(entry.Value, material)).Key;
        return copiedMaterials[material] = record is null ? material : CopyMaterial(record);
    }

    /// <summary>Copies a material together with its textures, unless the new place already has an equal one.</summary>
    private Material CopyMaterial(LevelMaterial record)
    {
        var copy = record.Clone();
        foreach (var property in copy.Properties)
            if (property.Value is LevelMaterialTexture { Path.Length: > 0 } texture)
                property.Value = texture with { Path = CopyFile(texture.Path) };

        // Tries one name after another until one is free, or belongs to an equal material, which is then used instead of the copy.
        var materials = to.MaterialProvider.MaterialsMap;
        copy.Name ??= "";
        while (true)
        {
            var (namesake, material) = materials.FirstOrDefault(entry => entry.Key.Name == copy.Name);
            if (namesake is not null && JsonUtils.ToJson(namesake) == JsonUtils.ToJson(copy)) return material;
            if (namesake is null && !IsTaken(copy.Name)) break;
            copy.Name = NextName(copy.Name);
        }

        to.MaterialProvider.Add(copy);
        return materials[copy];
    }

    private bool IsTaken(string name) =>
        taken.Contains(name) || to.MaterialProvider.KnownNames.Contains(name, NameComparer.Instance);

    /// <summary>Copies a script and the sounds that it plays. Returns the copy's name.</summary>
    private string CopyScript(string name)
    {
        if (!from.ScriptProvider.Scripts.TryGetValue(name, out var script)) return name;

        // Any text in a node may be the path of a sound. CopyFile ignores the others.
        foreach (var text in script.Nodes.Select(node => node.Value).OfType<string>())
            if (Find(to, text) is null) CopyFile(text);

        var copiedName = Path.GetFileNameWithoutExtension(CopyFile($"scripts/{name}.json"));
        if (!to.ScriptProvider.Scripts.ContainsKey(copiedName)) to.ScriptProvider.Load();
        return copiedName;
    }

    /// <summary>Copies a file and returns its path in the new place. If there is no such file, the path stays the same.</summary>
    private string CopyFile(string path)
    {
        if (copiedFiles.TryGetValue(path, out var earlierCopy)) return earlierCopy;
        if (Find(from, path) is not { } source) return path;

        var content = PlainFile.Read(source);
        var target = SafePath.ReallyInside(to.Path, path);
        while (File.Exists(target) && !content.AsSpan().SequenceEqual(PlainFile.Read(target)))
        {
            var name = NextName(Path.GetFileNameWithoutExtension(target)) + Path.GetExtension(target);
            target = Path.Combine(Path.GetDirectoryName(target)!, name);
        }

        if (!File.Exists(target)) SafeFile.Write(target, content);
        return copiedFiles[path] = Path.GetRelativePath(to.Path, target).Replace('\\', '/');
    }

    /// <summary>Counts up one by one, so that the copy that an earlier block has brought along is found and used again.</summary>
    private static string NextName(string name) => Utils.AlternativeName([name], name);

    /// <summary>Returns null unless the text is the path of a file in the folder. It may be any text, or lead out of the folder.</summary>
    private static string? Find(ResourceManager resources, string path)
    {
        try
        {
            var file = SafePath.ReallyInside(resources.Path, path);
            return File.Exists(file) ? file : null;
        }
        catch (Exception error) when (error is ArgumentException or UnauthorizedAccessException or IOException)
        {
            return null;
        }
    }
}
