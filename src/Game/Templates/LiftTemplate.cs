using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;

namespace Rollendra.Game.Templates;

/// <summary>Template of the lift that lowers a ball into an arena.</summary>
internal static class LiftTemplate
{
    private const float Width = 1.5f;
    private const float Thickness = 0.25f;

    public static SceneObject Make()
    {
        var root = new SceneObject("Lift");
        var cabin = new SceneObject("Cabin", root.Transform);

        // The checkpoint marks where the ball is placed on the lift: in the middle of the bottom of this box.
        var checkpointBox = cabin.AddComponent<BoxCollider>();
        checkpointBox.IsTrigger = true;
        checkpointBox.Center = new Vector3(0, 0.5f, 0);
        cabin.AddComponent<Checkpoint>();

        // A block's origin is one of its corners.
        var block = TemplateRegistry.Create("Static/Block", cabin.Transform).Transform;
        block.LocalPosition = new Vector3(-Width / 2, 0, Width / 2);
        block.LocalScale = new Vector3(Width, Thickness, Width);
        MeshRenderer.MarkAsMoving(block);
        cabin.AddComponent<Platform>().Block = block;
        return root;
    }
}
