using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>Makes the materials of a level or block from its records, and keeps records, files and materials in step.</summary>
public sealed class MaterialProvider(ResourceStorage<LevelMaterial> materialStorage, ResourceStorage<Texture2D> textureStorage)
{
    /// <summary>After so many bad pictures no more are tried: each may be a large file that is read in vain.</summary>
    private const int MostUnreadable = 30;

    private OrderedDictionary<LevelMaterial, Material>? materialsMap;

    /// <summary>Only while all materials are made; in the editor a picture may have been mended since.</summary>
    private HashSet<string>? unreadable;

    private readonly Dictionary<string, Texture2D> pictures = [];

    public OrderedDictionary<LevelMaterial, Material> MaterialsMap => materialsMap ??= CreateAll();

    public List<LevelMaterial> LevelMaterials => [.. MaterialsMap.Keys];

    public List<Material> Materials => [.. MaterialsMap.Values];

    /// <summary>Also those of files that can't be read: no new material may take their places.</summary>
    public IEnumerable<string> TakenNames =>
        materialStorage.Files().Select(file => Path.GetFileNameWithoutExtension(file)).Union(LevelMaterials.Select(record => record.Name!));

    public Material? GetMaterial(string? name)
    {
        foreach (var material in MaterialsMap.Values)
            if (material.Name == name) return material;
        return null;
    }

    public Material CreateMaterial(LevelMaterial record)
    {
        var material = new Material(record.Shader ?? Material.Standard, record.Name ?? "");
        foreach (var property in record.Properties) ApplyProperty(material, property);
        return material;
    }

    public void Add(LevelMaterial record)
    {
        // The old files are read first, or the new one would be among them.
        var materials = MaterialsMap;
        Save(record);
        materials[record] = CreateMaterial(record);
    }

    public void Save(LevelMaterial record) => materialStorage.Write(FileOf(record.Name), record);

    /// <summary>Gives a record the name and the values of an edited copy. If that can't be written, nothing changes.</summary>
    public void TakeOver(LevelMaterial record, LevelMaterial edited)
    {
        var copy = edited.Clone();
        Save(copy);

        // The old file would be a second material after the next load.
        if (copy.Name != record.Name) materialStorage.Delete(FileOf(record.Name));
        record.Name = copy.Name;
        record.Shader = copy.Shader;
        record.Properties = copy.Properties;
        Apply(record);
    }

    /// <summary>Shows and saves a record that was edited.</summary>
    public void Apply(LevelMaterial record)
    {
        if (MaterialsMap[record].Shader == record.Shader) Edit(record);
        else Replace(record);
    }

    public void Edit(LevelMaterial record)
    {
        var material = MaterialsMap[record];
        material.Name = record.Name ?? "";

        // From the beginning, so that a texture that was taken off goes too.
        material.TakeValuesOf(CreateMaterial(record));
        Save(record);
    }

    /// <summary>Puts a new material in the place of the old one, which the edited blocks show.</summary>
    public void Replace(LevelMaterial record)
    {
        var old = MaterialsMap.GetValueOrDefault(record);
        Add(record);

        if (SceneManager.FindByTag(Tags.InGameEditor) is not { } editor) return;
        foreach (var materials in editor.GetComponentsInChildren<RendererBase>().Select(fragment => fragment.Materials))
        {
            if (!Array.Exists(materials.Value, place => ReferenceEquals(place.Material, old))) continue;
            materials.Value = Array.ConvertAll(
                materials.Value, place => ReferenceEquals(place.Material, old) ? place with { Material = MaterialsMap[record] } : place);
        }

        foreach (var renderer in editor.GetComponentsInChildren<Renderer>())
            if (renderer.SharedMaterials.Contains(old))
                renderer.SharedMaterials =
                    [.. renderer.SharedMaterials.Select(used => ReferenceEquals(used, old) ? MaterialsMap[record] : used)];
    }

    public void Delete(LevelMaterial record)
    {
        materialStorage.Delete(FileOf(record.Name));
        if (MaterialsMap.Remove(record, out var material)) EngineObject.DestroyNow(material);
    }

    private static string FileOf(string? name) => Utils.CheckFileName(name) + ".json";

    private OrderedDictionary<LevelMaterial, Material> CreateAll()
    {
        LevelMemory.Hold(this, LetGo);
        unreadable = [];
        var made = new OrderedDictionary<LevelMaterial, Material>();
        foreach (var record in materialStorage.ReadAll())
        {
            // One damaged record must not take the level's other materials with it.
            try
            {
                made[record] = CreateMaterial(record);
            }
            catch (Exception error)
            {
                materialStorage.Logger.LogError(error, $"Cannot create material [{record.Name}]");
            }
        }

        unreadable = null;
        return made;
    }

    private void LetGo()
    {
        materialsMap = null;
        pictures.Clear();
    }

    private void ApplyProperty(Material material, LevelMaterialProperty property)
    {
        switch (property.Type)
        {
            case LevelMaterialPropertyType.Float:
                material.SetFloat(property.Key, (float)property.Value!);
                break;
            case LevelMaterialPropertyType.Bool:
                material.SetKeyword(property.Key, property.Value is true);
                break;
            case LevelMaterialPropertyType.Mode:
                material.SetupMaterialWithBlendMode(property.Value as MaterialExtensions.Mode? ?? MaterialExtensions.Mode.Opaque);
                break;
            case LevelMaterialPropertyType.Color:
                material.SetColor(property.Key, property.Value as Color? ?? Color.Black);
                break;
            case LevelMaterialPropertyType.Texture:
                if (property.Value is LevelMaterialTexture { Path.Length: > 0 } texture)
                    material.SetTexture(property.Key, ReadTexture(texture));
                break;
            default:
                throw new ArgumentOutOfRangeException(nameof(property), property.Type, $"[{property.Key}] has no type.");
        }
    }

    private Texture2D ReadTexture(LevelMaterialTexture reference)
    {
        if (unreadable != null && (unreadable.Count >= MostUnreadable || unreadable.Contains(reference.Path!))) return Missing();
        if (unreadable is null) ForgetUnused(except: reference.Path!);
        if (textureStorage.Read(reference.Path!) is not { } texture)
        {
            unreadable?.Add(reference.Path!);
            return Missing();
        }

        pictures[reference.Path!] = texture;
        texture.Name = Path.GetFileNameWithoutExtension(reference.Path!);
        texture.FilterMode = reference.FilterMode;
        texture.WrapMode = reference.TextureWrapMode;
        return texture;
    }

    /// <summary>The pictures that an author tried on and took off again leave their room to others when it gets scarce.</summary>
    private void ForgetUnused(string except)
    {
        if (LevelBudget.Current.Left(BudgetKind.Pixels) > LevelBudget.Limit(BudgetKind.Pixels) / 2) return;
        var used = Materials.SelectMany(material => material.Textures).ToHashSet();
        foreach (var (path, picture) in pictures.Where(read => read.Key != except && !used.Contains(read.Value)).ToArray())
        {
            pictures.Remove(path);
            EngineObject.DestroyNow(picture);
        }
    }

    /// <summary>Loud, so that its author sees at once that a picture is missing.</summary>
    private static Texture2D Missing()
    {
        var texture = new Texture2D(2, 2);
        for (var i = 0; i < 4; i++) texture.SetPixel(i % 2, i / 2, Color.Magenta);
        texture.Apply();
        return texture;
    }
}
