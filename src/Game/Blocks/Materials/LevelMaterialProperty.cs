using System.Runtime.Serialization;
using Rollendra.Engine.Graphics;
using JObject = Newtonsoft.Json.Linq.JObject;

namespace Rollendra.Game.Blocks;

/// <summary>The names are stored.</summary>
public enum LevelMaterialPropertyType { None, Float, Bool, Mode, Color, Texture }

/// <summary>One value of a shader, or one of its switches.</summary>
/// <param name="value">A float, a bool, a blend mode, a colour or a texture, as the type says.</param>
public sealed class LevelMaterialProperty(string key, LevelMaterialPropertyType type, object? value)
{
    public string Key { get; } = key;
    public LevelMaterialPropertyType Type { get; } = type;
    public object? Value { get; set; } = value;

    [OnDeserialized]
    private void AfterReading(StreamingContext context) => Value = Type switch
    {
        LevelMaterialPropertyType.Float when Value is double or long => Convert.ToSingle(Value),
        LevelMaterialPropertyType.Bool when Value is bool => Value,
        LevelMaterialPropertyType.Mode when Enum.TryParse<MaterialExtensions.Mode>(Value as string, out var mode) => mode,
        LevelMaterialPropertyType.Color => Extensions.hexToColor(Value as string),
        LevelMaterialPropertyType.Texture when Value is JObject texture => texture.ToObject<LevelMaterialTexture>(),
        _ => throw new FormatException($"[{Value}] is no value for [{Key}] of type [{Type}]."),
    };
}

/// <summary>A picture in the folder of the level or block, and how it is laid on a surface.</summary>
public record struct LevelMaterialTexture(string? Path, FilterMode FilterMode, TextureWrapMode TextureWrapMode)
{
    public static LevelMaterialTexture Default => new(null, FilterMode.Bilinear, TextureWrapMode.Repeat);
}
