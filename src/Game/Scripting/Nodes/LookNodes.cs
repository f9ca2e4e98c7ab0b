using Rollendra.Engine.Graphics;
using Rollendra.Game.Race;

namespace Rollendra.Game.Scripting.Nodes;

/// <summary>The first material of a block, for that block alone: changing it leaves all others as they are.</summary>
public sealed class GetMaterial : NodeBase
{
    [Input] public Renderer? renderer;
    [Output] public Material? material;

    public override void Run() => material = Require(renderer).Material;
}

/// <summary>The first material of a block as it is shared: changing it changes every block that uses it, until the level ends.</summary>
public sealed class GetSharedMaterial : NodeBase
{
    [Input] public Renderer? renderer;
    [Output] public Material? material;

    public override void Run() => material = Require(renderer).SharedMaterial;
}

/// <summary>The main colour of a material.</summary>
public sealed class GetMaterialColor : NodeBase
{
    [Input] public Material? material;
    [Output] public Color color;

    public override void Run() => color = Require(material).Color;
}

/// <summary>Sets the main colour of a material.</summary>
public sealed class SetMaterialColor : MaterialWriter
{
    [Input] public Material? material;
    [Input] public Color color;

    public override void Run() => PrepareToChange(material).Color = color;
}

/// <summary>Sets a colour of a material by its name, such as _Color. _EmissionColor only shows if the material's EMISSION is on.</summary>
public sealed class SetMaterialColorProperty : MaterialWriter
{
    [Input] public Material? material;
    [Input] public string? name;
    [Input] public Color color;

    public override void Run() => PrepareToChange(material).SetColor(Require(name), color);
}

/// <summary>
/// Shifts the picture or the tiles of a material; 1 is a whole picture or tile. An offset that grows with time makes it scroll.
/// </summary>
public sealed class SetMaterialOffset : MaterialWriter
{
    [Input] public Material? material;
    [Input] public Vector2 offset;

    public override void Run() => PrepareToChange(material).MainTextureOffset = offset;
}

/// <summary>Sets the colour of the fog in which the level fades away.</summary>
public sealed class SetFogColor : NodeBase
{
    [Input] public Color color;

    public override void Run() => Atmosphere.FogColor = color;
}

/// <summary>Sets the colour behind the level in every player's view.</summary>
public sealed class SetCameraBackgroundColor : NodeBase
{
    [Input] public Color color;

    public override void Run() =>
        (CameraManager.Instance ?? throw new InvalidOperationException("No level is being played.")).PaintViews(color);
}

/// <summary>The base of nodes that change a material for as long as the level lasts.</summary>
public abstract class MaterialWriter : NodeBase
{
    /// <summary>Returns the material. Throws if there is none.</summary>
    protected Material PrepareToChange(Material? material)
    {
        var changed = Require(material);
        Runtime?.Level?.RememberOriginal(changed);
        return changed;
    }
}
