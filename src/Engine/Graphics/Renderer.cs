using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>The names are stored in levels.</summary>
public enum ShadowCastingMode { Off, On, TwoSided, ShadowsOnly }

/// <summary>Shows something in the world with its materials.</summary>
public abstract class Renderer : Component
{
    [Stored] private Material[] sharedMaterials = [];
    private bool ownsMaterials;

    /// <summary>The renderer's index in the list of all running renderers.</summary>
    internal int ListIndex;

    public ShadowCastingMode ShadowCasting = ShadowCastingMode.On;
    public bool ReceiveShadows = true;

    /// <summary>The materials as they are, perhaps in use elsewhere too. The getter gives a copy of the list.</summary>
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

    /// <summary>Materials of this renderer alone, copied on first use under their old names.</summary>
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

    /// <summary>Gives the renderer copies of its materials, unless it has them already.</summary>
    private void CopySharedMaterials()
    {
        if (ownsMaterials) return;
        sharedMaterials = [.. sharedMaterials.Select(material => material is null ? null! : material.Copy())];
        ownsMaterials = true;
    }

    /// <summary>The list itself instead of a copy, for drawing.</summary>
    internal Material[] DrawnMaterials => sharedMaterials;

    /// <summary>The box in the world that holds everything shown.</summary>
    public abstract Bounds Bounds { get; }

    /// <summary>Whether the renderer shows particles. They come and go, so an object's size doesn't include them.</summary>
    public virtual bool ShowsParticles => false;
}
