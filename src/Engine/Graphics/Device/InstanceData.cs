using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The pose and material of one instance of a mesh, for instanced drawing.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
internal struct InstanceData(in Matrix4x4 pose, int material, bool shadowed)
{
    public const int Size = 80;

    /// <summary>The attribute location of <see cref="X"/> in the shaders. The other fields follow.</summary>
    private const uint FirstLocation = 5;

    /// <summary>The first three columns of the pose matrix, which compute the x, y and z of the position in world space.</summary>
    public Vector4 X = new(pose.M11, pose.M21, pose.M31, pose.M41);
    public Vector4 Y = new(pose.M12, pose.M22, pose.M32, pose.M42);
    public Vector4 Z = new(pose.M13, pose.M23, pose.M33, pose.M43);

    /// <summary>X: the index in the <see cref="MaterialTable"/>. Y: 1 if the instance receives shadows.</summary>
    public Vector4 Surface = new(material, shadowed ? 1 : 0, 0, 0);

    /// <summary>X and Y: factors for the texture coordinates. Z and W: what is then added to them.</summary>
    public Vector4 UvFit = UnchangedUv;

    public static Vector4 UnchangedUv => new(1, 1, 0, 0);

    /// <summary>Sets up the bound vertex array to read one element per instance from the bound buffer.</summary>
    /// <param name="offset">Where the first element is in the buffer, in bytes.</param>
    public static unsafe void Describe(GL gl, int offset)
    {
        for (uint field = 0; field < 5; field++)
        {
            var location = FirstLocation + field;
            var start = offset + field * 4 * sizeof(float);
            gl.EnableVertexAttribArray(location);
            gl.VertexAttribPointer(location, 4, VertexAttribPointerType.Float, false, Size, (void*)start);
            gl.VertexAttribDivisor(location, 1);
        }
    }

    /// <summary>Sets constant values for geometry that is in world space already and receives shadows.</summary>
    public static void UseIdentity(GL gl)
    {
        gl.VertexAttrib4(FirstLocation, 1, 0, 0, 0f);
        gl.VertexAttrib4(FirstLocation + 1, 0, 1, 0, 0f);
        gl.VertexAttrib4(FirstLocation + 2, 0, 0, 1, 0f);
        gl.VertexAttrib4(FirstLocation + 3, 0, 1, 0, 0f);
        gl.VertexAttrib4(FirstLocation + 4, 1, 1, 0, 0f);
    }
}
