using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// What a surface looks like: a shader and its values. Values that the shader doesn't know have no effect, but are kept because levels
/// store them.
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

    /// <param name="shader">An unknown name is drawn like "Standard".</param>
    public Material(string shader = Standard, string name = "") => (Shader, Name) = (shader, name);

    public string Shader { get; }

    /// <summary>Grows with every change.</summary>
    public int Version { get; private set; }

    /// <summary>
    /// Transparent materials, and all above 2500, are drawn after the others: lower numbers first, and those with the same number back to
    /// front. With -1, transparent materials get 3000 and all others 2000.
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

    /// <summary>Shifts all textures of the surface, or its tiles if it has no texture; 1 is the width of a whole texture or tile.</summary>
    public Vector2 MainTextureOffset
    {
        get;
        set
        {
            // The sum is finite only if both numbers are.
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

    /// <summary>A copy of its own with the same name: levels restyle blocks by the names of their materials.</summary>
    public Material Copy()
    {
        var copy = new Material(Shader, Name);
        copy.CopyValuesFrom(this);
        return copy;
    }

    /// <summary>Replaces all values with those of another material. Name and shader stay.</summary>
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
