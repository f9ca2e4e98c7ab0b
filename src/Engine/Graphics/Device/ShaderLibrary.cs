using System.Text;
using Rollendra.Engine.App;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Compiles and caches shader programs. The source files are embedded resources. Features are selected by preprocessor defines, because on
/// many machines a branch costs the same whether it is taken or not.
/// </summary>
internal sealed class ShaderLibrary(GL gl)
{
    /// <summary>The feature of the shader "plain" that makes it magenta.</summary>
    private const string Broken = "Broken";
    private const string Include = "#include ";
    private readonly Dictionary<(string Name, string Features), ShaderProgram> programs = [];

    /// <param name="name">The name of the source files without extension: "surface" stands for "surface.vert" and "surface.frag".</param>
    /// <param name="features">Preprocessor defines, separated by spaces. They can have a value, as in "LAMPS=4".</param>
    public ShaderProgram Get(string name, string features = "")
    {
        if (programs.TryGetValue((name, features), out var cached)) return cached;
        return programs[(name, features)] = Build(name, features);
    }

    /// <summary>Compiles and links a shader. If that fails, returns a fallback that draws everything in magenta.</summary>
    private ShaderProgram Build(string name, string features)
    {
        var vertex = Compile(ShaderType.VertexShader, name + ".vert", features);
        var fragment = Compile(ShaderType.FragmentShader, name + ".frag", features);

        if (vertex == 0) return GetFallbackFor(name);
        if (fragment == 0) fragment = Compile(ShaderType.FragmentShader, "plain.frag", Broken);

        var id = gl.CreateProgram();
        gl.AttachShader(id, vertex);
        gl.AttachShader(id, fragment);
        gl.LinkProgram(id);
        gl.DeleteShader(vertex);
        gl.DeleteShader(fragment);
        if (gl.GetProgram(id, ProgramPropertyARB.LinkStatus) == 0)
        {
            EngineLog.Error($"Shader [{name}] with [{features}] doesn't link: {gl.GetProgramInfoLog(id)}");
            gl.DeleteProgram(id);
            return GetFallbackFor(name);
        }

        ConnectInputs(id);
        return new ShaderProgram(gl, id);
    }

    /// <summary>Returns a shader that draws everything in magenta, or one that draws nothing if even that doesn't work.</summary>
    private ShaderProgram GetFallbackFor(string name) => name == "plain" ? new ShaderProgram(gl, 0) : Get("plain", Broken);

    /// <summary>Connects a program's uniform block to the buffer of the current view, and its samplers to the texture units.</summary>
    private void ConnectInputs(uint id)
    {
        var view = gl.GetUniformBlockIndex(id, "View");
        var usesView = view != uint.MaxValue;
        if (usesView) gl.UniformBlockBinding(id, view, 0);

        gl.UseProgram(id);
        foreach (var (name, unit) in TextureUnits.Names)
        {
            var location = gl.GetUniformLocation(id, name);
            var usesTexture = location >= 0;
            if (usesTexture) gl.Uniform1(location, unit);
        }
    }

    private uint Compile(ShaderType type, string file, string features)
    {
        if (Read(file) is not { } source) return 0;
        var id = gl.CreateShader(type);
        gl.ShaderSource(id, Header(features) + source);
        gl.CompileShader(id);
        if (gl.GetShader(id, ShaderParameterName.CompileStatus) != 0) return id;

        EngineLog.Error($"Shader [{file}] with [{features}] doesn't compile: {gl.GetShaderInfoLog(id)}");
        gl.DeleteShader(id);
        return 0;
    }

    private static string Header(string features)
    {
        var text = new StringBuilder("#version 330 core\n");
        foreach (var feature in features.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            text.Append("#define ").Append(feature.Replace('=', ' ')).Append('\n');
        return text.ToString();
    }

    /// <summary>Reads a source file, and replaces each #include by the content of that file.</summary>
    private static string? Read(string file)
    {
        using var stream = typeof(ShaderLibrary).Assembly.GetManifestResourceStream(file);
        if (stream == null)
        {
            EngineLog.Error($"Shader [{file}] is missing.");
            return null;
        }

        using var reader = new StreamReader(stream);
        var text = new StringBuilder();
        while (reader.ReadLine() is { } line)
        {
            var isInclude = line.StartsWith(Include, StringComparison.Ordinal);
            text.Append(isInclude ? Read(line[Include.Length..].Trim('"', ' ')) : line).Append('\n');
        }

        return text.ToString();
    }
}
