using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Don't rename the values: level files contain their names.</summary>
public enum ShadowCastingMode { Off, On, TwoSided, ShadowsOnly }

/// <summary>Base class of components that draw something in the world.</summary>
public abstract class Renderer : Component
{
    [Stored] private Material[] sharedMaterials = [];
    private bool ownsMaterials;

    /// <summary>The renderer's index in <see cref="VisibleWorld.Renderers"/>.</summary>
    internal int ListIndex;

    public ShadowCastingMode ShadowCasting = ShadowCastingMode.On;
    public bool ReceiveShadows = true;

    /// <summary>The renderer's materials, which other renderers may use too. The getter returns a copy of the array.</summary>
    public Material[] SharedMaterials
    {
        get => [.. sharedMaterials];
        set
        {
            sharedMaterials = [.. value];
            ownsMaterials = false;
        }
    }

    public Material? SharedMaterial
    {
        get => sharedMaterials.Length > 0 ? sharedMaterials[0] : null;
        set => SharedMaterials = value is null ? [] : [value, .. sharedMaterials.Skip(1)];
    }

    /// <summary>The renderer's own materials. On first access, shared materials are replaced by copies with the same names.</summary>
    public Material[] Materials
    {
        get
        {
            CopySharedMaterials();
            return [.. sharedMaterials];
        }
        set => SharedMaterials = value;
    }

    public Material? Material
    {
        get
        {
            CopySharedMaterials();
            return SharedMaterial;
        }
        set => SharedMaterial = value;
    }

    protected override void OnEnable() => VisibleWorld.Add(this);

    protected override void OnDisable() => VisibleWorld.Remove(this);

    private void CopySharedMaterials()
    {
        if (ownsMaterials) return;
        sharedMaterials = [.. sharedMaterials.Select(material => material is null ? null! : material.Copy())];
        ownsMaterials = true;
    }

    /// <summary>The original array of materials, not a copy as in <see cref="SharedMaterials"/>. Don't change it.</summary>
    internal Material[] DrawnMaterials => sharedMaterials;

    /// <summary>The bounding box in world space.</summary>
    public abstract Bounds Bounds { get; }

    /// <summary>Whether this is a particle system. Callers that measure an object ignore these, because particles come and go.</summary>
    public virtual bool ShowsParticles => false;
}
