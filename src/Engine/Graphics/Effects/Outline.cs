using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

public enum OutlineMode
{
    /// <summary>The outline shows only where nothing hides it.</summary>
    Visible,

    /// <summary>The outline also shows through other things.</summary>
    Always,

    /// <summary>The outline shows only where other things hide it.</summary>
    Hidden,
}

/// <summary>Draws an outline around its object, including all children.</summary>
public sealed class Outline : Component
{
    /// <summary>The height of a view, in pixels, to which <see cref="Width"/> refers. In larger views, outlines are wider.</summary>
    internal const float ReferenceViewHeight = 360;

    public OutlineMode Mode;

    /// <summary>In pixels for a view with a height of 360 pixels. The outline scales with the view.</summary>
    public float Width = 1;
    public Color Color = Color.White;

    /// <summary>Whether to look for new children in each frame. Otherwise, call <see cref="Refresh"/> after changes.</summary>
    public bool AutoRefresh = true;

    private readonly List<Renderer> found = [];
    private Renderer[] parts = [];
    private Material? fill;

    /// <summary>A material for fading the outline. Only the alpha of its colour has an effect.</summary>
    public Material FillMaterial => fill ??= new Material(Material.Unlit, "Outline");

    internal float Opacity => fill is null ? 1 : fill.Color.a;

    internal Renderer[] Parts
    {
        get
        {
            if (AutoRefresh || parts.Length == 0) Refresh();
            return parts;
        }
    }

    public void Refresh()
    {
        found.Clear();
        AddPartsOf(SceneObject);
        if (!found.SequenceEqual(parts)) parts = [.. found];
    }

    private void AddPartsOf(SceneObject item)
    {
        foreach (var component in item.Components)
        {
            if (component is not (MeshRenderer or MarbleRenderer)) continue;
            var renderer = (Renderer)component;
            if (renderer.ShadowCasting != ShadowCastingMode.ShadowsOnly) found.Add(renderer);
        }

        for (var i = 0; i < item.Transform.ChildCount; i++) AddPartsOf(item.Transform.GetChild(i).SceneObject);
    }

    protected override void OnEnable() => VisibleWorld.Outlines.Add(this);

    protected override void OnDisable() => VisibleWorld.Outlines.Remove(this);
}
