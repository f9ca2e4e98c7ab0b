using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Default materials of the templates. A level replaces them with its own materials of the same name.</summary>
public static class TemplateMaterials
{
    public static Material Floor { get; } = Make("Floor", 0xC8DDF0);
    public static Material FloorAlt { get; } = Make("FloorAlt", 0x98C0E2);

    /// <summary>Dark colour for the sides of the track, posts and bases.</summary>
    public static Material Medium { get; } = Make("Medium", 0x2F639E);

    /// <summary>Pale colour for rims, edges and caps.</summary>
    public static Material Light { get; } = Make("Light", 0xECF4FA);
    public static Material Finish { get; } = Make("Finish", 0xFFC445);

    /// <summary>Signal colour of everything that pushes or moves marbles, such as bumpers. It glows slightly.</summary>
    public static Material Accent { get; } = Make("Accent", 0xFF7B3A);
    public static Material Steel { get; } = Make("Steel", 0xB9C2CC);

    public static Material White { get; } = Make("White", 0xF6F6F4);

    /// <summary>Dark metal of everything that breaks or swallows marbles. It looks the same in all levels.</summary>
    public static Material Iron { get; } = Make("Iron", 0x2C2F3B, gloss: 0.8f);

    /// <summary>Warning colour on dangerous things, used together with <see cref="Iron"/>.</summary>
    public static Material Hazard { get; } = Make("Hazard", 0xF2163E, gloss: 0.9f);

    public static Material Slime { get; } = Make("Slime", 0x7BD321, gloss: 0.9f);

    /// <summary>Marks slippery areas.</summary>
    public static Material Ice { get; } = Make("Ice", 0xBFE9F7, gloss: 1);

    /// <summary>White signs on the floor. Unlit, so that they are as bright in the shade as in the sun.</summary>
    public static Material Mark { get; } = new(Material.Unlit, "Mark") { Color = Color.Rgb(0xF6F6F4) };

    /// <summary>Curtains of light that rise from the floor, for example at checkpoints.</summary>
    public static Material Glow { get; } = new(Material.LightCurtain, "Light Curtain") { Color = Color.Rgb(0xFF7B3A) };

    public static Material Glass { get; } = MakeGlass();

    /// <summary>Sets the default surface style of materials with certain names. A gloss that a level stores takes precedence.</summary>
    public static void Register()
    {
        var styles = SurfaceStyle.Named;
        styles["Floor"] = new(Gloss: 0.35f, Tiled: true, IsGround: true);
        styles["FloorAlt"] = new(Gloss: 0.35f, Tiled: true);
        styles["BlueFloor"] = styles["FloorAlt"];
        styles["BlueFloorAlt"] = styles["FloorAlt"];
        styles["Medium"] = new(Gloss: 0.35f);
        styles["Light"] = new(Gloss: 0.5f);
        styles["Finish"] = new(Gloss: 0.8f);
        styles["FinishAlt"] = new(Gloss: 0.8f);
        styles["Accent"] = new(Gloss: 0.9f, SelfLight: 0.2f);
        styles["Bumper"] = styles["Accent"];
        styles["Hamster"] = new(Gloss: 0.1f, SelfLight: 0.25f);
        styles["Steel"] = new(Gloss: 1);
    }

    internal static Material Make(string name, uint color, float gloss)
    {
        var material = Make(name, color);
        material.SetFloat("_Glossiness", gloss);
        return material;
    }

    private static Material MakeGlass()
    {
        // Clear glass would be invisible above a pale floor.
        var glass = Make("Glass", 0x6FA3BD);
        glass.Color = glass.Color with { a = 0.3f };
        glass.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Transparent);
        return glass;
    }

    internal static Material Make(string name, uint color) => new(name: name) { Color = Color.Rgb(color) };
}
