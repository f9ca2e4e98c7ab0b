using Rollendra.Engine.Graphics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Returns the first material of a renderer, as a copy that no other renderer uses.</summary>
public sealed class GetMaterial : NodeBase
{
    [Input] public Renderer? renderer;
    [Output] public Material? material;

    public override void Run() => material = Require(renderer).Material;
}

/// <summary>Returns the first material of a renderer. Changes affect all renderers that share it, until the level ends.</summary>
public sealed class GetSharedMaterial : NodeBase
{
    [Input] public Renderer? renderer;
    [Output] public Material? material;

    public override void Run() => material = Require(renderer).SharedMaterial;
}

public sealed class GetMaterialColor : NodeBase
{
    [Input] public Material? material;
    [Output] public Color color;

    public override void Run() => color = Require(material).Color;
}

public sealed class SetMaterialColor : MaterialWriter
{
    [Input] public Material? material;
    [Input] public Color color;

    public override void Run() => PrepareToChange(material).Color = color;
}

/// <summary>Sets a colour by its property name, such as _Color. _EmissionColor only has an effect if emission is enabled.</summary>
public sealed class SetMaterialColorProperty : MaterialWriter
{
    [Input] public Material? material;
    [Input] public string? name;
    [Input] public Color color;

    public override void Run() => PrepareToChange(material).SetColor(Require(name), color);
}

/// <summary>Sets the offset of the texture, or of the tile pattern if there is no texture. 1 is a whole texture or tile.</summary>
public sealed class SetMaterialOffset : MaterialWriter
{
    [Input] public Material? material;
    [Input] public Vector2 offset;

    public override void Run() => PrepareToChange(material).MainTextureOffset = offset;
}

public sealed class SetFogColor : NodeBase
{
    [Input] public Color color;

    public override void Run() => Atmosphere.FogColor = color;
}

/// <summary>Sets the background colour in the viewports of all players.</summary>
public sealed class SetCameraBackgroundColor : NodeBase
{
    [Input] public Color color;

    public override void Run() =>
        (CameraManager.Instance ?? throw new InvalidOperationException("No level is being played.")).SetCameraBackgrounds(color);
}

/// <summary>Base class of nodes that change a material. The changes are undone when the level ends.</summary>
public abstract class MaterialWriter : NodeBase
{
    /// <summary>Returns the material after saving its original values. Throws if it's null.</summary>
    protected Material PrepareToChange(Material? material)
    {
        var existing = Require(material);
        Runtime?.Level?.RememberOriginal(existing);
        return existing;
    }
}
