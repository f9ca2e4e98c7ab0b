using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Templates;

/// <summary>Helpers for the templates of blocks.</summary>
internal static class BlockTemplate
{
    /// <summary>Makes an empty block that authors can place in a level. Its palette entry comes from the <see cref="Catalogue"/>.</summary>
    public static SceneObject Make(string id)
    {
        var item = new SceneObject(id);
        var block = item.AddComponent<Block>();
        block.ID = id;
        Catalogue.SetPaletteEntry(block);
        item.AddComponent<TransformFragment>();
        return item;
    }

    /// <summary>Makes a block with a trigger volume. The origin is in the centre of the volume's bottom.</summary>
    public static SceneObject MakeVolume(string id)
    {
        var block = Make(id);
        var volume = block.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = new Vector3(0, 0.5f, 0);
        block.AddComponent<RenderColliderFragment>();
        return block;
    }

    /// <summary>Sets the colour in which the level editor outlines the block's collider.</summary>
    public static SceneObject WithOutline(this SceneObject block, uint color)
    {
        block.GetOrAddComponent<RenderColliderFragment>().lineColor = Color.Rgb(color);
        return block;
    }

    /// <summary>Adds an arrow that only the level editor shows. It starts in the centre of the block's collider.</summary>
    public static SceneObject WithArrow(this SceneObject block, Vector3 direction) => block.WithArrow<RenderLineFragment>(direction);

    public static SceneObject WithArrow<T>(this SceneObject block, Vector3 direction) where T : RenderLineFragment, new()
    {
        var arrow = block.AddComponent<T>();
        arrow.direction = direction;
        arrow.start = block.GetComponent<BoxCollider>()?.Center ?? Vector3.Zero;
        arrow.lineColor = block.GetComponent<RenderColliderFragment>()?.lineColor ?? RenderColliderFragment.Plain;
        return block;
    }

    /// <summary>Adds a renderer with materials that authors can replace. The first is for the surface on which marbles roll.</summary>
    public static SceneObject WithRenderer(this SceneObject block, params Material[] materials)
    {
        block.AddComponent<MeshFilter>();
        block.AddComponent<MeshRenderer>().SharedMaterials = materials;
        block.AddComponent<RendererFragment>();
        return block;
    }

    /// <summary>Offers all properties with a <see cref="BuilderFieldAttribute"/> in the level editor.</summary>
    /// <param name="id">Must never change, because levels store the values under this id.</param>
    public static void BindFields(this SceneObject block, string id, params Component[] components)
    {
        var fragment = block.AddComponent<AutoBindFragment>();
        fragment.id = id;
        fragment.components = components;
    }
}
