namespace Rollendra.Game.Data;

/// <summary>A material before 1.2.0. It has a single colour, or a checkerboard pattern of that colour and white.</summary>
public sealed class LevelMaterial_1_0_15
{
    public enum TextureType { None, Standart, Inverted }

    public string Name = "Material";
    public string Color = "0xFFFFFF";
    public TextureType Texture;
    public bool Emission;

    /// <summary>Returns the file name of the checker texture in this colour. Null if the material has no texture.</summary>
    public static string? getTex(TextureType texture, Color color) => texture switch
    {
        TextureType.None => null,
        TextureType.Standart => $"floor_{color.colorToHex()}.png",
        TextureType.Inverted => $"floorInverted_{color.colorToHex()}.png",
        _ => throw new ArgumentOutOfRangeException(nameof(texture), texture, null),
    };

    /// <summary>Converts the material to the format of version 1.4.0.</summary>
    public LevelMaterial_1_4_0 create()
    {
        var color = Extensions.hexToColor(Color);
        var texture = getTex(Texture, color);
        return new LevelMaterial_1_4_0
        {
            Name = Name,

            // The texture already contains the colour.
            Color = texture == null ? color : Engine.Maths.Color.White,
            Texture = texture,
            Emission = Emission,
            EmissionColor = Emission ? color : Engine.Maths.Color.Black,
        };
    }
}
