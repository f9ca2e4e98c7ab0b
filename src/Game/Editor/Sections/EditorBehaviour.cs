using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>Disables the behaviour of blocks in the level editor, where they can be seen and clicked but don't move.</summary>
public static class EditorBehaviour
{
    /// <summary>
    /// Disables the components of an object and its children that must not run in the editor, such as movers. Call this before they start.
    /// Rigidbodies are disabled too, so that their colliders are static.
    /// </summary>
    public static void Freeze(SceneObject item)
    {
        var components = item.Components;
        if (components.Any(static component => component is BuilderOnlyGameObject)) return;

        // Only lamps have DontDisable. Keep their light on, but disable the rest: a mover, for example, would change the saved position.
        var isLamp = components.Any(static component => component is BlockFragment { DontDisable: true });
        for (var i = 0; i < components.Count; i++)
        {
            var isLight = isLamp && components[i] is Light or LightBlock;
            if (!isLight && !RunsInEditor(components[i])) components[i].Enabled = false;
        }

        for (var i = 0; i < item.Transform.ChildCount; i++) Freeze(item.Transform.GetChild(i).SceneObject);
    }

    /// <summary>Shows an object as in a race, for a thumbnail: enables all lights and, if wanted, hides the editor's drawings.</summary>
    /// <returns>An action that undoes this.</returns>
    public static Action ShowAsInPlay(SceneObject item, bool hideEditorGraphics)
    {
        List<Component> toggled = [.. item.GetComponentsInChildren<Light>().Where(light => !light.Enabled)];
        if (hideEditorGraphics)
            toggled.AddRange(item.GetComponentsInChildren<Renderer>().Where(renderer => renderer.Enabled && IsEditorGraphic(renderer)));
        ToggleAll();
        return ToggleAll;

        void ToggleAll()
        {
            foreach (var component in toggled) component.Enabled = !component.Enabled;
        }
    }

    /// <summary>Whether the object is only visible in the editor.</summary>
    public static bool IsOnlyForEditor(SceneObject item) =>
        item.GetComponentInParent<EditorGraphic>() is not null || item.GetComponentInParent<BuilderOnlyGameObject>() is not null;

    private static bool RunsInEditor(Component component) =>
        component is Transform or Renderer or MeshFilter or Collider or OverlayMark or IBuilderOnly;

    private static bool IsEditorGraphic(Renderer renderer) => renderer is LineRenderer || IsOnlyForEditor(renderer.SceneObject);
}
