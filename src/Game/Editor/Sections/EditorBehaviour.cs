using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>Decides what runs in the level editor. Blocks can be seen and clicked there, but don't behave as in a race.</summary>
public static class EditorBehaviour
{
    /// <summary>
    /// Disables the behaviour of an object and of everything below it, before any of it has started. Otherwise a saw would cut up its
    /// target, and a mover would leave its place. Rigidbodies are disabled too, so that their colliders are static.
    /// </summary>
    public static void Freeze(SceneObject item)
    {
        var components = item.Components;
        if (components.Any(static component => component is BuilderOnlyGameObject)) return;

        // Only the lamp itself stays on. What its author has added to it or put below it would fall or move away, and be saved there.
        var isLamp = components.Any(static component => component is BlockFragment { DontDisable: true });
        for (var i = 0; i < components.Count; i++)
        {
            var shines = isLamp && components[i] is Light or LightBlock;
            if (!shines && !RunsInEditor(components[i])) components[i].Enabled = false;
        }

        for (var i = 0; i < item.Transform.ChildCount; i++) Freeze(item.Transform.GetChild(i).SceneObject);
    }

    /// <summary>For taking a picture: switches lamps on, and lines and outlines off.</summary>
    /// <returns>An action that switches all of them back.</returns>
    public static Action ShowAsInPlay(SceneObject item, bool hideEditorGraphics)
    {
        List<Component> switched = [.. item.GetComponentsInChildren<Light>().Where(light => !light.Enabled)];
        if (hideEditorGraphics) switched.AddRange(item.GetComponentsInChildren<Renderer>().Where(IsEditorGraphic));
        ToggleAll();
        return ToggleAll;

        void ToggleAll()
        {
            foreach (var component in switched) component.Enabled = !component.Enabled;
        }
    }

    /// <summary>Whether players never see the object.</summary>
    public static bool IsOnlyForEditor(SceneObject item) =>
        item.GetComponentInParent<EditorGraphic>() is not null || item.GetComponentInParent<BuilderOnlyGameObject>() is not null;

    private static bool RunsInEditor(Component component) =>
        component is Transform or Renderer or MeshFilter or Collider or OverlayMark or IBuilderOnly;

    private static bool IsEditorGraphic(Renderer renderer) =>
        renderer.Enabled && (renderer is LineRenderer || IsOnlyForEditor(renderer.SceneObject));
}
