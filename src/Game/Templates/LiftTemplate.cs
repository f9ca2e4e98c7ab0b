using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;

namespace Rollendra.Game.Templates;

/// <summary>The lift of the arenas: a small floor in the level's materials, with a place for one ball.</summary>
internal static class LiftTemplate
{
    private const float Width = 1.5f;
    private const float Thickness = 0.25f;

    public static SceneObject Make()
    {
        var root = new SceneObject("Lift");
        var cabin = new SceneObject("Cabin", root.Transform);
        var seat = cabin.AddComponent<BoxCollider>();
        seat.IsTrigger = true;
        seat.Center = new Vector3(0, 0.5f, 0);
        cabin.AddComponent<Checkpoint>();

        // A block's origin is one of its corners.
        var block = TemplateRegistry.Create("Static/Block", cabin.Transform).Transform;
        block.LocalPosition = new Vector3(-Width / 2, 0, Width / 2);
        block.LocalScale = new Vector3(Width, Thickness, Width);
        cabin.AddComponent<Platform>().Block = block;
        return root;
    }
}
