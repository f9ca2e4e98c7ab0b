using System.Runtime.InteropServices;
using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The pose and material of one instance, when the same mesh is drawn many times in one call.</summary>
[StructLayout(LayoutKind.Sequential, Pack = 1)]
internal struct InstanceData(in Matrix4x4 pose, int material, bool shadowed)
{
    public const int Size = 64;

    /// <summary>The location of <see cref="X"/> in the shaders. The other fields follow.</summary>
    private const uint FirstLocation = 5;

    /// <summary>The columns of the pose: one for each axis of the world.</summary>
    public Vector4 X = new(pose.M11, pose.M21, pose.M31, pose.M41);
    public Vector4 Y = new(pose.M12, pose.M22, pose.M32, pose.M42);
    public Vector4 Z = new(pose.M13, pose.M23, pose.M33, pose.M43);

    /// <summary>The row of the material table, and 1 where shadows fall on it.</summary>
    public Vector4 Surface = new(material, shadowed ? 1 : 0, 0, 0);

    /// <summary>Makes the bound vertex array read one element per instance from the bound buffer. The offset is in bytes.</summary>
    public static unsafe void Describe(GL gl, int offset)
    {
        for (uint field = 0; field < 4; field++)
        {
            var location = FirstLocation + field;
            var start = offset + field * 4 * sizeof(float);
            gl.EnableVertexAttribArray(location);
            gl.VertexAttribPointer(location, 4, VertexAttribPointerType.Float, false, Size, (void*)start);
            gl.VertexAttribDivisor(location, 1);
        }
    }

    /// <summary>For geometry that is in world space already. Shadows fall on it.</summary>
    public static void UseIdentity(GL gl)
    {
        gl.VertexAttrib4(FirstLocation, 1, 0, 0, 0f);
        gl.VertexAttrib4(FirstLocation + 1, 0, 1, 0, 0f);
        gl.VertexAttrib4(FirstLocation + 2, 0, 0, 1, 0f);
        gl.VertexAttrib4(FirstLocation + 3, 0, 1, 0, 0f);
    }
}
