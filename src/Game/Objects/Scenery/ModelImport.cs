using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Objects;

/// <summary>Gives a block the shape of a model file from its own resources, to see and to roll on.</summary>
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
            Apply();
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
            Apply();
        }
    } = 1;

    protected override void Awake() => Apply();

    /// <summary>Replaces the block's model by the one at the current path.</summary>
    private void Load()
    {
        DestroyNow(loadedModel);
        loadedModel = null;

        // Only blocks in the editor have a GameObjectEditorHandler, and only once they are complete.
        if (GetComponent<GameObjectEditorHandler>() is not null) LevelModels.ReleaseUnshown();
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
            loadedModel.AddComponent<MeshCollider>().Mesh = filter.SharedMesh;
        }

        Apply();
    }

    private void Apply()
    {
        if (loadedModel is not { IsAlive: true }) return;
        loadedModel.Transform.LocalScale = Vector3.One * Scale;
        foreach (var solid in GetComponentsInChildren<Collider>(includeInactive: true)) solid.Enabled = Collider;
    }
}
