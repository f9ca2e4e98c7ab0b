using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Templates;

/// <summary>What the templates of blocks have in common.</summary>
internal static class BlockTemplate
{
    /// <summary>Makes a block that can be placed, and gives it its place in the palette from the <see cref="Catalogue"/>.</summary>
    public static SceneObject Make(string id)
    {
        var item = new SceneObject(id);
        var block = item.AddComponent<Block>();
        block.ID = id;
        Catalogue.SetPaletteEntry(block);
        item.AddComponent<TransformFragment>();
        return item;
    }

    /// <summary>Makes a block with a trigger volume. The origin is the middle of the volume's bottom.</summary>
    public static SceneObject MakeVolume(string id)
    {
        var block = Make(id);
        var volume = block.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = new Vector3(0, 0.5f, 0);
        block.AddComponent<RenderColliderFragment>();
        return block;
    }

    /// <summary>The level editor shows the block's volume in this colour.</summary>
    public static SceneObject WithOutline(this SceneObject block, uint color)
    {
        block.GetOrAddComponent<RenderColliderFragment>().lineColor = Color.Rgb(color);
        return block;
    }

    /// <summary>The level editor shows an arrow from the middle of the block's volume, in the colour of its outline.</summary>
    public static SceneObject WithArrow(this SceneObject block, Vector3 direction) => block.WithArrow<RenderLineFragment>(direction);

    public static SceneObject WithArrow<T>(this SceneObject block, Vector3 direction) where T : RenderLineFragment, new()
    {
        var arrow = block.AddComponent<T>();
        arrow.direction = direction;
        arrow.start = block.GetComponent<BoxCollider>()?.Center ?? Vector3.Zero;
        arrow.lineColor = block.GetComponent<RenderColliderFragment>()?.lineColor ?? RenderColliderFragment.Plain;
        return block;
    }

    /// <summary>Makes the object visible. Levels can change its materials; the first is for the surface that marbles roll on.</summary>
    public static SceneObject WithRenderer(this SceneObject block, params Material[] materials)
    {
        block.AddComponent<MeshFilter>();
        block.AddComponent<MeshRenderer>().SharedMaterials = materials;
        block.AddComponent<RendererFragment>();
        return block;
    }

    /// <summary>Lets authors edit the properties that the components mark with <see cref="BuilderFieldAttribute"/>.</summary>
    /// <param name="id">Stored in every level that has the block, so it must never change.</param>
    public static void BindFields(this SceneObject block, string id, params Component[] components)
    {
        var fragment = block.AddComponent<AutoBindFragment>();
        fragment.id = id;
        fragment.components = components;
    }
}
