using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>Says what runs in the level editor. Blocks can be seen and touched there, but nothing of their game happens.</summary>
public static class EditorBehaviour
{
    /// <summary>
    /// Switches off all behaviour in a tree, before any of it has started: a cut would destroy its target, a mover leave its place. Bodies
    /// are among it, so that their colliders stand still as ground.
    /// </summary>
    public static void Freeze(SceneObject item)
    {
        var components = item.Components;
        if (components.Any(static component => component is BuilderOnlyGameObject)) return;

        // Only the lamp itself: what its author has added or put below it would fall or travel, and be saved there.
        var shines = components.Any(static component => component is BlockFragment { DontDisable: true });
        for (var i = 0; i < components.Count; i++)
            if (!RunsInEditor(components[i]) && !(shines && components[i] is Light or LightBlock)) components[i].Enabled = false;
        for (var i = 0; i < item.Transform.ChildCount; i++) Freeze(item.Transform.GetChild(i).SceneObject);
    }

    /// <summary>For the moment of a picture: lamps shine, and lines and outlines are gone.</summary>
    /// <returns>What makes it all as it was.</returns>
    public static Action ShowAsInPlay(SceneObject item, bool hideEditorGraphics)
    {
        List<Component> switched = [.. item.GetComponentsInChildren<Light>().Where(light => !light.Enabled)];
        if (hideEditorGraphics) switched.AddRange(item.GetComponentsInChildren<Renderer>().Where(IsEditorGraphic));
        Switch();
        return Switch;

        void Switch()
        {
            foreach (var component in switched) component.Enabled = !component.Enabled;
        }
    }

    /// <summary>Players never see it.</summary>
    public static bool IsOnlyForEditor(SceneObject item) =>
        item.GetComponentInParent<EditorGraphic>() is not null || item.GetComponentInParent<BuilderOnlyGameObject>() is not null;

    private static bool RunsInEditor(Component component) =>
        component is Transform or Renderer or MeshFilter or Collider or OverlayMark or IBuilderOnly;

    private static bool IsEditorGraphic(Renderer renderer) =>
        renderer.Enabled && (renderer is LineRenderer || IsOnlyForEditor(renderer.SceneObject));
}
