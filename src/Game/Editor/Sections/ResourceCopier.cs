using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Scripting;

namespace Rollendra.Game.Editor;

/// <summary>
/// Copies the materials, scripts and files that blocks use from one folder to another, for example when a group with its own resources is
/// unpacked in a level. Existing files aren't overwritten: if a name is taken, the copy gets another one.
/// </summary>
/// <param name="takenNames">Names of materials that other blocks refer to. These blocks would use any copy that gets such a name.</param>
internal sealed class ResourceCopier(ResourceManager from, ResourceManager to, IEnumerable<string> takenNames)
{
    /// <summary>Maps each original material to its copy.</summary>
    private readonly Dictionary<Material, Material> copiedMaterials = [];

    /// <summary>Maps the path of each original file to the path of its copy.</summary>
    private readonly Dictionary<string, string> copiedFiles = [];
    private readonly HashSet<string> reservedNames = new(takenNames, NameComparer.Instance);

    /// <summary>Attributes of all blocks that now use the new resources. Inner groups with resources of their own keep those.</summary>
    private readonly HashSet<IBlockAttribute> switchedAttributes = [];

    /// <summary>Returns the names of the resources that the blocks in a group use and that other levels don't have.</summary>
    public static List<string> UsedBy(SceneObject group, ResourceManager resources)
    {
        // Skip the attributes of the group itself: they repeat those of its blocks, but may name resources that belong to the group.
        var fragments = group.GetComponentsInChildren<BlockFragment>()
            .Where(fragment => fragment.SceneObject != group && fragment.GetComponent<BlockContext>()?.ResourceManager == resources);
        var names = fragments.SelectMany(fragment => fragment.Attributes).SelectMany(attribute => ResourceNamesIn(attribute, resources));
        return [.. names.Distinct().Order(StringComparer.OrdinalIgnoreCase)];
    }

    /// <summary>Copies the resources that the blocks use, and makes the blocks use the copies.</summary>
    /// <param name="root">The placed group that contains the blocks. For a single block, the block itself.</param>
    public void CopyResourcesOf(List<SceneObject> blocks, SceneObject root)
    {
        // Replace materials on each surface, not in the attributes: one attribute of a group may stand for several materials.
        foreach (var renderer in root.GetComponentsInChildren<RendererFragment>(includeInactive: true)) renderer.Exchange(CopyMaterial);

        // Placed groups also keep a list of the materials on their surfaces. Replace those that have just been copied.
        foreach (var group in root.GetComponentsInChildren<CompositeRenderFragment>(includeInactive: true))
            group.Exchange(material => copiedMaterials.GetValueOrDefault(material, material));

        // All blocks must use the new resources before any attribute is set: setting the path of a model loads it immediately, and updates
        // the materials of the whole group.
        foreach (var context in root.GetComponentsInChildren<BlockContext>(includeInactive: true))
            if (context.ResourceManager == from) SwitchToNewResources(context);

        foreach (var fragment in blocks.SelectMany(block => block.GetComponents<BlockFragment>())) CopyResourcesOf(fragment);
    }

    /// <summary>Copies the scripts, files and other materials that attributes refer to, and sets the attributes to the copies.</summary>
    private void CopyResourcesOf(BlockFragment fragment)
    {
        var attributes = fragment.Attributes.Where(attribute => !attribute.ReadOnly).SelectMany(fragment.InnerOf).ToList();
        foreach (var attribute in attributes)
        {
            var newValue = CopyResourceIn(attribute);

            // Log errors separately for each attribute, so that one damaged file doesn't affect the others.
            if (newValue is not null) BuilderUi.LogError(() => attribute.Value = newValue);
        }
    }

    /// <summary>Switches a block to the new resources, and adds its attributes to <see cref="switchedAttributes"/>.</summary>
    private void SwitchToNewResources(BlockContext context)
    {
        context.ResourceManager = to;
        foreach (var fragment in context.SceneObject.GetComponents<BlockFragment>())
        {
            fragment.Setup(to.MaterialProvider, to.ScriptProvider, context.BlockGuidManager, context.Logger);
            switchedAttributes.UnionWith(fragment.Attributes);
            if (fragment is RendererFragment renderer) renderer.UseLevelMaterials();
        }
    }

    /// <summary>Copies the resource that an attribute refers to. Returns the attribute's new value, or null if it doesn't change.</summary>
    private object? CopyResourceIn(IBlockAttribute attribute) => attribute.Value switch
    {
        Material material => CopyMaterial(material),
        _ when !switchedAttributes.Contains(attribute) => null,
        Script { Name: { } script } => new Script { Name = CopyScript(script) },
        string path when IsPath(attribute) => CopyFile(path),
        _ => null,
    };

    private static IEnumerable<string> ResourceNamesIn(IBlockAttribute attribute, ResourceManager resources) => attribute.Value switch
    {
        MaterialMap[] surfaces => ChosenMaterialNames(surfaces, resources),
        Material { Name: { } name } => NewLevelContent.HasMaterial(name) ? [] : [name],
        Script { Name: { Length: > 0 } script } => [script],
        string path when IsPath(attribute) && Find(resources, path) is not null => [path],
        _ => [],
    };

    /// <summary>Returns the names of materials that the user has chosen for surfaces and that other levels may not have.</summary>
    private static IEnumerable<string> ChosenMaterialNames(MaterialMap[] surfaces, ResourceManager resources)
    {
        foreach (var surface in surfaces)
        {
            // The key is the name of the surface's default material. It needn't be copied: each level decides how it looks.
            var hasDefaultMaterial = surface.Name == surface.Key;
            if (hasDefaultMaterial || NewLevelContent.HasMaterial(surface.Name)) continue;

            // Skip materials that have the same name but belong to an inner group.
            if (ReferenceEquals(resources.MaterialProvider.GetMaterial(surface.Name), surface.Material)) yield return surface.Name;
        }
    }

    private static bool IsPath(IBlockAttribute attribute) =>
        (attribute.Modifier & (AttributeModifier.ResourcePath | AttributeModifier.ResourceAudio)) != 0;

    /// <summary>Returns the copy of a material. If it doesn't belong to the old resources, returns the material itself.</summary>
    private Material CopyMaterial(Material material)
    {
        if (copiedMaterials.TryGetValue(material, out var existingCopy)) return existingCopy;

        var original = from.MaterialProvider.MaterialsMap.FirstOrDefault(entry => ReferenceEquals(entry.Value, material)).Key;
        return copiedMaterials[material] = original is null ? material : CopyMaterial(original);
    }

    /// <summary>Copies a material and its textures. If an identical material already exists, returns that instead.</summary>
    private Material CopyMaterial(LevelMaterial original)
    {
        var copy = original.Clone();
        foreach (var property in copy.Properties)
            if (property.Value is LevelMaterialTexture { Path.Length: > 0 } texture)
                property.Value = texture with { Path = CopyFile(texture.Path) };

        // Try one name after another, until it's free or belongs to an identical material.
        var materials = to.MaterialProvider.MaterialsMap;
        copy.Name ??= "";
        while (true)
        {
            var (existing, material) = materials.FirstOrDefault(entry => entry.Key.Name == copy.Name);
            if (existing is not null && JsonUtils.ToJson(existing) == JsonUtils.ToJson(copy)) return material;
            if (existing is null && !IsTaken(copy.Name)) break;
            copy.Name = NextName(copy.Name);
        }

        to.MaterialProvider.Add(copy);
        return materials[copy];
    }

    private bool IsTaken(string name) =>
        reservedNames.Contains(name) || to.MaterialProvider.ReservedNames.Contains(name, NameComparer.Instance);

    /// <summary>Copies a script and the sounds that it plays. Returns the name of the copy.</summary>
    private string CopyScript(string name)
    {
        if (!from.ScriptProvider.Scripts.TryGetValue(name, out var script)) return name;

        // Any string in the script may be the path of a sound. The script isn't changed, so it will play the file with the same path in the
        // new folder. Copy the sound only if there is none. CopyFile ignores strings that aren't paths.
        foreach (var text in script.Nodes.Select(node => node.Value).OfType<string>())
            if (Find(to, text) is null) CopyFile(text);

        var copiedName = Path.GetFileNameWithoutExtension(CopyFile($"scripts/{name}.json"));
        if (!to.ScriptProvider.Scripts.ContainsKey(copiedName)) to.ScriptProvider.Load();
        return copiedName;
    }

    /// <summary>Copies a file and returns the path of the copy. If the file doesn't exist, returns the same path.</summary>
    private string CopyFile(string path)
    {
        if (copiedFiles.TryGetValue(path, out var existingCopy)) return existingCopy;
        if (Find(from, path) is not { } source) return path;

        var content = PlainFile.Read(source);
        var target = SafePath.RequireInsideWithoutLinks(to.Path, path);
        while (File.Exists(target) && !content.AsSpan().SequenceEqual(PlainFile.Read(target)))
        {
            var name = NextName(Path.GetFileNameWithoutExtension(target)) + Path.GetExtension(target);
            target = Path.Combine(Path.GetDirectoryName(target)!, name);
        }

        if (!File.Exists(target)) SafeFile.Write(target, content);
        return copiedFiles[path] = Path.GetRelativePath(to.Path, target).Replace('\\', '/');
    }

    /// <summary>Returns the name with the next number, even if it's taken: callers check for an identical copy under each name.</summary>
    private static string NextName(string name) => Utils.AlternativeName([name], name);

    /// <summary>Returns a file's full path, or null if the text isn't a path or if there is no such file in the folder.</summary>
    private static string? Find(ResourceManager resources, string path)
    {
        try
        {
            var file = SafePath.RequireInsideWithoutLinks(resources.Path, path);
            return File.Exists(file) ? file : null;
        }
        catch (Exception error) when (error is ArgumentException or UnauthorizedAccessException or IOException)
        {
            return null;
        }
    }
}
