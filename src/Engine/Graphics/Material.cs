using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// A shader with its properties. Properties that the shader doesn't use have no effect, but are kept because levels store them.
/// </summary>
public sealed class Material : EngineObject
{
    public const string Standard = "Standard";
    public const string Unlit = "Unlit";
    public const string ParticlesUnlit = "Particles/Standard Unlit";
    public const string SpeedStrip = "Speed Strip";

    /// <summary>A curtain of light that rises from a line: brightest at the texture's lower edge, gone at the upper one.</summary>
    public const string LightCurtain = "Light Curtain";

    private Dictionary<string, float> floats = [];
    private Dictionary<string, Color> colors = [];
    private Dictionary<string, Texture?> textures = [];
    private HashSet<string> keywords = [];

    /// <param name="shader">Unknown names are treated like <see cref="Standard"/>.</param>
    public Material(string shader = Standard, string name = "") => (Shader, Name) = (shader, name);

    public string Shader { get; }

    /// <summary>Increases with every change.</summary>
    public int Version { get; private set; }

    /// <summary>
    /// Transparent materials, and all above 2500, are drawn after the others: in the order of this number, and back to front where it is
    /// equal. -1 stands for the default: 3000 for transparent materials and 2000 for all others.
    /// </summary>
    public int RenderQueue { get; set; } = -1;

    public Color Color
    {
        get => GetColor("_Color");
        set => SetColor("_Color", value);
    }

    public Texture? MainTexture
    {
        get => GetTexture("_MainTex");
        set => SetTexture("_MainTex", value);
    }

    /// <summary>Shifts all textures, or the tile pattern of a surface without a texture. 1 is the width of one texture or tile.</summary>
    public Vector2 MainTextureOffset
    {
        get;
        set
        {
            // If either number is infinite or NaN, so is the sum.
            if (!float.IsFinite(value.x + value.y)) return;
            field = value;
            Version++;
        }
    }

    public IReadOnlyCollection<string> Keywords => keywords;

    public IReadOnlyCollection<Texture?> Textures => textures.Values;

    public bool HasProperty(string key) =>
        floats.ContainsKey(key) || colors.ContainsKey(key) || textures.ContainsKey(key) || key is "_Color" or "_MainTex";

    public float GetFloat(string key, float otherwise = 0) => floats.GetValueOrDefault(key, otherwise);

    public Color GetColor(string key) => colors.TryGetValue(key, out var color) ? color : Color.White;

    public Texture? GetTexture(string key) => textures.GetValueOrDefault(key);

    public void SetFloat(string key, float value)
    {
        floats[key] = value;
        Version++;
    }

    public void SetColor(string key, Color value)
    {
        colors[key] = value;
        Version++;
    }

    public void SetTexture(string key, Texture? value)
    {
        textures[key] = value;
        Version++;
    }

    public bool IsKeywordEnabled(string keyword) => keywords.Contains(keyword);

    public void SetKeyword(string keyword, bool on)
    {
        var hasChanged = on ? keywords.Add(keyword) : keywords.Remove(keyword);
        if (hasChanged) Version++;
    }

    /// <summary>Returns an independent copy. It keeps the name, because levels restyle blocks by the names of their materials.</summary>
    public Material Copy()
    {
        var copy = new Material(Shader, Name);
        copy.CopyValuesFrom(this);
        return copy;
    }

    /// <summary>Replaces all properties with those of another material. Name and shader stay.</summary>
    public void CopyValuesFrom(Material other)
    {
        floats = new(other.floats);
        colors = new(other.colors);
        textures = new(other.textures);
        keywords = [.. other.keywords];
        RenderQueue = other.RenderQueue;
        MainTextureOffset = other.MainTextureOffset;
        Version++;
    }
}
