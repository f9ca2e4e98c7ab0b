using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>Makes the materials of a level or block from its records, and keeps records, files and materials in sync.</summary>
public sealed class MaterialProvider(ResourceStorage<LevelMaterial> materialStorage, ResourceStorage<Texture2D> textureStorage)
{
    /// <summary>After this many unreadable pictures no more are tried, since each may be a large file that is read in vain.</summary>
    private const int MostUnreadable = 30;

    private const string Ending = ".json";

    private readonly Dictionary<string, Texture2D> pictures = [];

    /// <summary>The file of each record, and the material's name when it was stored there. The two names may differ.</summary>
    private readonly Dictionary<LevelMaterial, (string File, string? Name)> places = [];
    private OrderedDictionary<LevelMaterial, Material>? materialsMap;

    /// <summary>Pictures that can't be read. Only set while all materials are made, since an author may repair a picture later.</summary>
    private HashSet<string>? unreadable;

    public OrderedDictionary<LevelMaterial, Material> MaterialsMap => materialsMap ??= CreateAll();

    public List<LevelMaterial> LevelMaterials => [.. MaterialsMap.Keys];

    public List<Material> Materials => [.. MaterialsMap.Values];

    /// <summary>Includes the names of files that can't be read, so that no new material replaces them.</summary>
    public IEnumerable<string> TakenNames =>
        materialStorage.Files().Select(file => file.RemoveFromEnd(Ending)).Union(LevelMaterials.Select(record => record.Name!));

    /// <summary>
    /// Includes the names of deleted materials that blocks still refer to. These blocks would show a new material of that name, so only an
    /// author may choose such a name.
    /// </summary>
    public IEnumerable<string> KnownNames =>
        TakenNames.Union(InEditor.SelectMany(block => block.Materials.Value).Select(place => place.Missing).OfType<string>());

    private static List<RendererBase> InEditor => SceneManager.FindByTag(Tags.InGameEditor)?.GetComponentsInChildren<RendererBase>() ?? [];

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
        // Reads the existing files first, otherwise the new one would already be among them.
        var materials = MaterialsMap;
        Save(record);
        materials[record] = CreateEdited(record);
        ShowWhereNamed(record.Name);
    }

    public void Save(LevelMaterial record)
    {
        var file = FileOf(record);
        materialStorage.Write(file, record);

        // Deletes the old file, which would otherwise be loaded as a second material next time.
        if (places.TryGetValue(record, out var old) && old.File != file) materialStorage.Delete(old.File);
        places[record] = (file, record.Name);
    }

    /// <summary>Gives a record the name and the values of an edited copy. If that can't be written, nothing changes.</summary>
    public void TakeOver(LevelMaterial record, LevelMaterial edited)
    {
        var before = record.Clone();
        Take(edited.Clone());
        try
        {
            Apply(record);
        }
        catch
        {
            Take(before);
            throw;
        }

        void Take(LevelMaterial values)
        {
            record.Name = values.Name;
            record.Shader = values.Shader;
            record.Properties = values.Properties;
        }
    }

    /// <summary>Saves and shows a record that was edited.</summary>
    public void Apply(LevelMaterial record)
    {
        if (MaterialsMap[record].Shader == record.Shader) Edit(record);
        else Replace(record);
    }

    public void Edit(LevelMaterial record)
    {
        Save(record);
        var material = MaterialsMap[record];
        material.Name = record.Name ?? "";

        // Takes all values from a newly made material, so that a texture that was removed disappears too.
        material.TakeValuesOf(CreateEdited(record));
        ShowWhereNamed(record.Name);
    }

    /// <summary>Makes a new material, and shows it wherever the level in the editor shows the old one.</summary>
    public void Replace(LevelMaterial record)
    {
        var old = MaterialsMap.GetValueOrDefault(record);
        Add(record);

        if (old is null || SceneManager.FindByTag(Tags.InGameEditor) is not { } editor) return;
        foreach (var fragment in InEditor) fragment.Exchange(old, MaterialsMap[record]);

        foreach (var renderer in editor.GetComponentsInChildren<Renderer>())
            if (renderer.SharedMaterials.Contains(old))
                renderer.SharedMaterials =
                    [.. renderer.SharedMaterials.Select(used => ReferenceEquals(used, old) ? MaterialsMap[record] : used)];
    }

    public void Delete(LevelMaterial record)
    {
        materialStorage.Delete(places.TryGetValue(record, out var place) ? place.File : FileOf(record));
        places.Remove(record);
        if (!MaterialsMap.Remove(record, out var material)) return;
        EngineObject.DestroyNow(material);
        ForgetPicturesBut(LevelMaterials);

        // Inner blocks first, since a group shows their materials.
        foreach (var fragment in Enumerable.Reverse(InEditor)) fragment.LeaveOutDeleted();
    }

    /// <summary>Shows a new material on all blocks that already refer to its name, such as that of a deleted material.</summary>
    private void ShowWhereNamed(string? name)
    {
        if (GetMaterial(name) is not { } material) return;
        foreach (var fragment in Enumerable.Reverse(InEditor)) fragment.ShowWhereNamed(material, this);
    }

    /// <summary>The file only changes if the material gets another name. Case doesn't count, since some file systems ignore it.</summary>
    private string FileOf(LevelMaterial record) => places.TryGetValue(record, out var place) && place.Name.InvariantIgnore(record.Name)
        ? place.File
        : Utils.CheckFileName(record.Name) + Ending;

    private OrderedDictionary<LevelMaterial, Material> CreateAll()
    {
        LevelMemory.Hold(this, LetGo);
        unreadable = [];
        var made = new OrderedDictionary<LevelMaterial, Material>();
        foreach (var file in materialStorage.Files())
        {
            if (materialStorage.Read(file) is not { } record) continue;

            // If one record is damaged, the level's other materials are still made.
            try
            {
                made[record] = CreateMaterial(record);
                places[record] = (file, record.Name);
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
        places.Clear();
        pictures.Clear();
    }

    private Material CreateEdited(LevelMaterial record)
    {
        ForgetPicturesBut([.. LevelMaterials, record]);
        return CreateMaterial(record);
    }

    /// <summary>Frees the pictures that no material uses any more, such as those that an author only tried out.</summary>
    private void ForgetPicturesBut(List<LevelMaterial> shown)
    {
        var used = shown.SelectMany(record => record.Properties)
            .Select(property => (property.Value as LevelMaterialTexture?)?.Path).ToHashSet();
        foreach (var (path, picture) in pictures)
            if (!used.Contains(path) && pictures.Remove(path)) EngineObject.DestroyNow(picture);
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
        var path = reference.Path!;
        if (unreadable != null && (unreadable.Count >= MostUnreadable || unreadable.Contains(path))) return Missing();
        if (textureStorage.Read(path) is not { } picture)
        {
            unreadable?.Add(path);
            return Missing();
        }

        pictures[path] = picture;
        return new Texture2D(picture)
        {
            Name = Path.GetFileNameWithoutExtension(path),
            FilterMode = reference.FilterMode,
            WrapMode = reference.TextureWrapMode,
        };
    }

    /// <summary>In magenta, so that authors see at once that a picture is missing.</summary>
    private static Texture2D Missing()
    {
        var texture = new Texture2D(2, 2);
        for (var i = 0; i < 4; i++) texture.SetPixel(i % 2, i / 2, Color.Magenta);
        texture.Apply();
        return texture;
    }
}
