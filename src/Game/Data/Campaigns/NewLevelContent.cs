using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Data;

/// <summary>What a new level begins with: a block to stand on, a start, and the materials that all blocks use.</summary>
internal static class NewLevelContent
{
    private static readonly Color floor = Color.Rgb(0x96A0F0);

    /// <summary>Materials with checks are white: their texture has the colours. Inverted checks begin with the other colour.</summary>
    private static readonly (string Name, Color Color, bool HasChecks, bool IsInverted)[] materials =
    [
        ("Medium", Color.Rgb(0x152392), false, false),
        ("Light", Color.Rgb(0x76ADFF), false, false),
        ("Floor", floor, true, false),
        ("FloorAlt", floor, true, true),
        ("Finish", Color.Black, true, false),
        ("FinishAlt", Color.Black, true, true),
    ];

    /// <summary>Whether every new level has a material of this name, so that blocks needn't bring it along.</summary>
    public static bool HasMaterial(string name) => Array.Exists(materials, material => material.Name == name);

    /// <summary>Saves the materials and the first blocks of a new level.</summary>
    public static void Write(ResourceManager level)
    {
        foreach (var (name, color, hasChecks, isInverted) in materials)
        {
            var material = LevelMaterial.CreateStandard();
            material.Name = name;
            material.GetProperty("_Color")!.Value = hasChecks ? Color.White : color;
            if (hasChecks)
            {
                var textureFile = WriteChecks(level, color, isInverted);
                material.GetProperty("_MainTex")!.Value = LevelMaterialTexture.Default with { Path = textureFile };
            }

            level.MaterialProvider.Save(material);
        }

        level.Write("block", Tree());
    }

    /// <summary>Stores a texture with checks in this colour, and returns its file name.</summary>
    private static string WriteChecks(ResourceManager level, Color color, bool inverted)
    {
        var file = $"{(inverted ? "floorInverted" : "floor")}_{color.colorToHex()}.png";
        var texture = BuilderUtils.GenerateCheckerTexture(color, inverted);
        level.TextureStorage.Write(file, texture);
        return file;
    }

    public static TreeNode<SerializedBlock> Tree()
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
