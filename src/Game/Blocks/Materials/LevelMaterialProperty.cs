using JObject = Newtonsoft.Json.Linq.JObject;

namespace Rollendra.Game.Blocks;

/// <summary>Must not be renamed, since levels store these names.</summary>
public enum LevelMaterialPropertyType { None, Float, Bool, Mode, Color, Texture }

/// <summary>One value of a shader, or one of its switches.</summary>
/// <param name="value">A value of the C# type that belongs to <paramref name="type"/>, or the JSON value from a file.</param>
public sealed class LevelMaterialProperty(string key, LevelMaterialPropertyType type, object? value)
{
    public string Key { get; } = key;
    public LevelMaterialPropertyType Type { get; } = type;

    /// <summary>A float, a bool, a blend mode, a colour or a texture, as the type says.</summary>
    public object? Value { get; set; } = type switch
    {
        LevelMaterialPropertyType.Float when value is float or double or long => Convert.ToSingle(value),
        LevelMaterialPropertyType.Bool when value is bool => value,
        LevelMaterialPropertyType.Bool when value is null => false,
        LevelMaterialPropertyType.Mode when value is null => MaterialExtensions.Mode.Opaque,
        LevelMaterialPropertyType.Mode when value is MaterialExtensions.Mode => value,
        LevelMaterialPropertyType.Mode when Enum.TryParse<MaterialExtensions.Mode>(value as string, out var mode) => mode,
        LevelMaterialPropertyType.Color => value is Color ? value : Extensions.hexToColor(value as string),
        LevelMaterialPropertyType.Texture when value is null => LevelMaterialTexture.Default,
        LevelMaterialPropertyType.Texture when value is LevelMaterialTexture => value,
        LevelMaterialPropertyType.Texture when value is JObject texture => texture.ToObject<LevelMaterialTexture>(),
        _ => throw new FormatException($"[{value}] isn't a value for [{key}] of type [{type}]."),
    };
}
