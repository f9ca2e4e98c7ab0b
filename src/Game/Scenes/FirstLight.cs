using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Scenes;

/// <summary>A block in the sun, to see that the engine draws.</summary>
public static class FirstLight
{
    public static void Build()
    {
        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera };
        camera.AddComponent<Camera>().FieldOfView = 35;
        camera.Transform.Position = new Vector3(9, 14, -9);
        camera.Transform.LookAt(Vector3.Zero);
    }
}
