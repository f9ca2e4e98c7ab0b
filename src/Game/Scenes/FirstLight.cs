/*
 * Builds a minimal scene from a sun, a tagged main camera and one block with two materials. It
 * needs no level or game manager, and Gallery builds its scene by calling the same method.
 */
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Scenes;

/// <summary>A block in the sun, to see that the engine draws.</summary>
public static class FirstLight
{
    public static void Build()
    {
        Light.MakeSun();
        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera };
        camera.AddComponent<Camera>().FieldOfView = 35;
        camera.Transform.Position = new Vector3(9, 14, -9);
        // Must follow the position, because the direction to the origin depends on where the
        // camera stands.
        camera.Transform.LookAt(Vector3.Zero);

        var block = new SceneObject("Block");
        block.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Cube;
        block.AddComponent<MeshRenderer>().SharedMaterials =
        [
            new Material(name: "Floor") { Color = Color.Rgb(0xC8DDF0) },
            new Material(name: "Medium") { Color = Color.Rgb(0x2F639E) },
        ];
        // Flattens the cube into a slab four times as wide and deep as it is high.
        block.Transform.LocalScale = new Vector3(4, 1, 4);
    }
}
