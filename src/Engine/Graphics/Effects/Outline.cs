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

/// <summary>Draws an outline around everything that its object and the object's children show.</summary>
public sealed class Outline : Component
{
    /// <summary>The height of a view, in pixels, in which <see cref="Width"/> is a number of pixels.</summary>
    internal const float ReferenceViewHeight = 360;

    public OutlineMode Mode;

    /// <summary>In pixels if the view is 360 pixels high. The outline grows with the view.</summary>
    public float Width = 1;
    public Color Color = Color.White;

    /// <summary>Looks for new parts of the object in each frame. Otherwise the outline keeps the parts that were found last.</summary>
    public bool AutoRefresh = true;

    private readonly List<Renderer> found = [];
    private Renderer[] parts = [];
    private Material? fill;

    /// <summary>Lets the outline fade: only the alpha of this material's colour is used.</summary>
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
