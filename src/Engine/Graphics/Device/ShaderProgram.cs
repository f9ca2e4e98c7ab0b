using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>A linked shader program. Caches the locations of its uniforms.</summary>
internal sealed class ShaderProgram(GL gl, uint id)
{
    private readonly Dictionary<string, int> locations = [];

    public void Use() => gl.UseProgram(id);

    public void Set(string name, float value) => gl.Uniform1(LocationOf(name), value);
    public void Set(string name, Vector2 value) => gl.Uniform2(LocationOf(name), value.X, value.Y);
    public void Set(string name, Vector3 value) => gl.Uniform3(LocationOf(name), value.X, value.Y, value.Z);
    public void Set(string name, Vector4 value) => gl.Uniform4(LocationOf(name), value.X, value.Y, value.Z, value.W);
    public unsafe void Set(string name, Matrix4x4 value) => gl.UniformMatrix4(LocationOf(name), 1, false, (float*)&value);

    /// <summary>Returns the location of a uniform, or -1 if the program doesn't have it. OpenGL ignores values for location -1.</summary>
    private int LocationOf(string name)
    {
        if (!locations.TryGetValue(name, out var location)) locations[name] = location = gl.GetUniformLocation(id, name);
        return location;
    }
}
