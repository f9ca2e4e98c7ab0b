using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Objects;

/// <summary>Shows a 3D model from the block's own resources. By default, marbles can roll on it.</summary>
public sealed class ModelImport : Component
{
    /// <summary>Set by the template.</summary>
    public RendererFragment rendererFragment = null!;

    [Stored] private SceneObject? loadedModel;

    /// <summary>If the file can't be read, the block has no model and the setter throws.</summary>
    [BuilderField(Modifier = AttributeModifier.ResourcePath)]
    [field: Stored]
    public string? Path
    {
        get;
        set
        {
            field = value;
            Load();
        }
    }

    [BuilderField]
    [field: Stored]
    public bool Collider
    {
        get;
        set
        {
            field = value;
            ApplySettings();
        }
    } = true;

    [BuilderField(Min = 0, Max = 1, Format = "{0:P0}", Modifier = AttributeModifier.Slider)]
    [field: Stored]
    public float Scale
    {
        get;
        set
        {
            field = value;
            ApplySettings();
        }
    } = 1;

    protected override void Awake() => ApplySettings();

    /// <summary>Replaces the block's model by the one at the current path.</summary>
    private void Load()
    {
        DestroyNow(loadedModel);
        loadedModel = null;

        // No model may be unloaded while a level loads or is played. The editor adds a GameObjectEditorHandler to blocks that are complete.
        var isBeingEdited = GetComponent<GameObjectEditorHandler>() is not null;
        if (isBeingEdited) LevelModels.ReleaseUnshown();
        try
        {
            if (!string.IsNullOrEmpty(Path)) Import(Path);
        }
        finally
        {
            rendererFragment.Reset();
        }
    }

    /// <summary>Adds the file's model to the block if the level's budget allows it.</summary>
    private void Import(string path)
    {
        var model = LevelModels.Read(GetComponent<BlockContext>()!.ResourceManager!, path);
        var weight = new BlockWeight(model.Size.Parts, model.Size.Triangles);
        if (!weight.FitsOrReports(path)) return;

        loadedModel = model.Instantiate(System.IO.Path.GetFileName(path), Transform);
        loadedModel.Layer = SceneObject.Layer;
        weight.ReserveFor(loadedModel);
        foreach (var filter in loadedModel.GetComponentsInChildren<MeshFilter>(includeInactive: true))
        {
            filter.SceneObject.Layer = SceneObject.Layer;
            filter.SceneObject.AddComponent<GameObjectEditorHandler>();

            // The parts lie exactly on the model's root, so the root can hold all their colliders.
            loadedModel.AddComponent<MeshCollider>().Mesh = filter.SharedMesh;
        }

        ApplySettings();
    }

    /// <summary>Applies <see cref="Scale"/> and <see cref="Collider"/> to the loaded model.</summary>
    private void ApplySettings()
    {
        if (loadedModel is not { IsAlive: true }) return;
        loadedModel.Transform.LocalScale = Vector3.One * Scale;
        foreach (var solid in GetComponentsInChildren<Collider>(includeInactive: true)) solid.Enabled = Collider;
    }
}
