using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Data;

/// <summary>Creates the content of a new level: a ground block, a start, and the default materials.</summary>
internal static class NewLevelContent
{
    private static readonly Color floor = Color.Rgb(0x96A0F0);

    /// <summary>Checkered materials have a texture with their colour and white. In inverted ones, the two are swapped.</summary>
    private static readonly (string Name, Color Color, bool IsCheckered, bool IsInverted)[] materials =
    [
        ("Medium", Color.Rgb(0x152392), false, false),
        ("Light", Color.Rgb(0x76ADFF), false, false),
        ("Floor", floor, true, false),
        ("FloorAlt", floor, true, true),
        ("Finish", Color.Black, true, false),
        ("FinishAlt", Color.Black, true, true),
    ];

    /// <summary>Whether this is a default material. Blocks can use it in any level, so it isn't copied along with them.</summary>
    public static bool HasMaterial(string name) => Array.Exists(materials, material => material.Name == name);

    /// <summary>Saves the default materials and the first blocks into a new level's folder.</summary>
    public static void Write(ResourceManager level)
    {
        foreach (var (name, color, isCheckered, isInverted) in materials)
        {
            var material = LevelMaterial.CreateStandard();
            material.Name = name;
            material.GetProperty("_Color")!.Value = isCheckered ? Color.White : color;
            if (isCheckered)
            {
                var textureFile = WriteCheckerTexture(level, color, isInverted);
                material.GetProperty("_MainTex")!.Value = LevelMaterialTexture.Default with { Path = textureFile };
            }

            level.MaterialProvider.Save(material);
        }

        level.Write("block", CreateBlocks());
    }

    /// <summary>Saves a checkered texture in this colour and white. Returns its file name.</summary>
    private static string WriteCheckerTexture(ResourceManager level, Color color, bool inverted)
    {
        var file = $"{(inverted ? "floorInverted" : "floor")}_{color.colorToHex()}.png";
        var texture = BuilderUtils.GenerateCheckerTexture(color, inverted);
        level.TextureStorage.Write(file, texture);
        return file;
    }

    public static TreeNode<SerializedBlock> CreateBlocks()
    {
        var root = new TreeNode<SerializedBlock>(new SerializedBlock { Name = "root" });
        var ground = root.AddChild(new SerializedBlock { Name = "Base" });
        ground.AddChild(Block("Block", ("transform_0_position", "-2, 0, 2"), ("transform_0_scale", "4, 100, 4")));
        ground.AddChild(Block("Start", ("transform_0_scale", "2, 1, 2")));
        return root;
    }

    private static SerializedBlock Block(string id, params (string Key, string Value)[] attributes) =>
        new(attributes.ToDictionary(attribute => attribute.Key, attribute => attribute.Value)) { Name = id, ID = id };
}
