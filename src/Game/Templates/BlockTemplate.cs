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
        var made = new SceneObject(id);
        var block = made.AddComponent<Block>();
        block.ID = id;
        Catalogue.SetPaletteEntry(block);
        made.AddComponent<TransformFragment>();
        return made;
    }

    /// <summary>Makes a block with a trigger volume. The origin is the middle of the volume's bottom.</summary>
    public static SceneObject MakeVolume(string id)
    {
        var made = Make(id);
        var volume = made.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = new Vector3(0, 0.5f, 0);
        made.AddComponent<RenderColliderFragment>();
        return made;
    }

    /// <summary>The level editor shows the block's volume in this colour.</summary>
    public static SceneObject WithOutline(this SceneObject made, uint color)
    {
        made.GetOrAddComponent<RenderColliderFragment>().lineColor = Color.Rgb(color);
        return made;
    }

    /// <summary>The level editor shows an arrow from the middle of the block's volume, in the colour of its outline.</summary>
    public static SceneObject WithArrow(this SceneObject made, Vector3 direction) => made.WithArrow<RenderLineFragment>(direction);

    public static SceneObject WithArrow<T>(this SceneObject made, Vector3 direction) where T : RenderLineFragment, new()
    {
        var arrow = made.AddComponent<T>();
        arrow.direction = direction;
        arrow.start = made.GetComponent<BoxCollider>()?.Center ?? Vector3.Zero;
        arrow.lineColor = made.GetComponent<RenderColliderFragment>()?.lineColor ?? RenderColliderFragment.Plain;
        return made;
    }

    /// <summary>Makes the object visible. Levels can change its materials; the first is for the surface that marbles roll on.</summary>
    public static SceneObject WithRenderer(this SceneObject made, params Material[] materials)
    {
        made.AddComponent<MeshFilter>();
        made.AddComponent<MeshRenderer>().SharedMaterials = materials;
        made.AddComponent<RendererFragment>();
        return made;
    }

    /// <summary>Lets authors edit the properties that the components mark with <see cref="BuilderFieldAttribute"/>.</summary>
    /// <param name="id">Stored in every level that has the block, so it must never change.</param>
    public static void BindFields(this SceneObject made, string id, params Component[] components)
    {
        var fragment = made.AddComponent<AutoBindFragment>();
        fragment.id = id;
        fragment.components = components;
    }
}
