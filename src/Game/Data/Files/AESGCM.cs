/*
 * Builds self-contained encrypted messages and opens them again. The string overloads only convert
 * between text and bytes and leave the work to the byte overloads. The password variants derive a
 * key from the password and a salt, then go through the key variants with the salt counted as part
 * of the payload. Both directions end in RunCipher. Invalid arguments throw, while failed
 * authentication gives null, so callers must expect both.
 */
using System.Security.Cryptography;
using System.Text;
using Org.BouncyCastle.Crypto;
using Org.BouncyCastle.Crypto.Engines;
using Org.BouncyCastle.Crypto.Modes;
using Org.BouncyCastle.Crypto.Parameters;
using Org.BouncyCastle.Security;

namespace Rollendra.Game.Data;

/// <summary>
/// Encrypts and authenticates data with AES-GCM. The result starts with a non-secret payload, which is authenticated but not encrypted.
/// Then come the salt (only with a password), the nonce, the ciphertext and its tag. Strings are encrypted as UTF-8 and returned as Base64.
/// </summary>
public static class AESGCM
{
    /// <summary>
    /// These sizes are in bits, so code that handles byte arrays divides them by 8. Messages don't
    /// record them or the iteration count: changing one makes messages written earlier
    /// undecryptable.
    /// </summary>
    public const int NonceBitSize = 128;
    public const int MacBitSize = 128;
    public const int KeyBitSize = 256;
    public const int SaltBitSize = 128;
    public const int Iterations = 10000;
    /// <summary>
    /// Checked on decryption too, so raising it also locks out messages made with shorter
    /// passwords.
    /// </summary>
    public const int MinPasswordLength = 12;

    /// <summary>Thread-safe.</summary>
    public static readonly SecureRandom Random = new();

    /// <summary>
    /// Returns 256 / 8 = 32 random bytes, the only length that CheckKey accepts.
    /// </summary>
    public static byte[] NewKey() => RandomBytes(KeyBitSize);

    public static string SimpleEncrypt(string secretMessage, byte[] key, byte[]? nonSecretPayload = null) =>
        Convert.ToBase64String(SimpleEncrypt(EncodeUtf8(secretMessage), key, nonSecretPayload));

    /// <returns>Null if the message was changed or the key is wrong.</returns>
    public static string? SimpleDecrypt(string encryptedMessage, byte[] key, int nonSecretPayloadLength = 0) =>
        DecodeUtf8(SimpleDecrypt(DecodeBase64(encryptedMessage), key, nonSecretPayloadLength));

    public static string SimpleEncryptWithPassword(string secretMessage, string password, byte[]? nonSecretPayload = null) =>
        Convert.ToBase64String(SimpleEncryptWithPassword(EncodeUtf8(secretMessage), password, nonSecretPayload));

    /// <returns>Null if the message was changed or the password is wrong.</returns>
    public static string? SimpleDecryptWithPassword(string encryptedMessage, string password, int nonSecretPayloadLength = 0) =>
        DecodeUtf8(SimpleDecryptWithPassword(DecodeBase64(encryptedMessage), password, nonSecretPayloadLength));

    public static byte[] SimpleEncrypt(byte[] secretMessage, byte[] key, byte[]? nonSecretPayload = null)
    {
        CheckKey(key);
        CheckSecret(secretMessage);
        byte[] payload = nonSecretPayload ?? [];
        // Each message needs a new nonce, since GCM loses its protection when one is reused with
        // the same key. The nonce isn't secret and travels in the message, because decryption
        // needs it.
        var nonce = RandomBytes(NonceBitSize);
        // Without a payload, a 5-byte secret gives 16 bytes of nonce + 5 of ciphertext + 16 of tag
        // = 37 bytes.
        return [.. payload, .. nonce, .. RunCipher(forEncryption: true, key, nonce, payload, secretMessage)];
    }

    /// <summary>Returns the decrypted content, or null if the message was changed or encrypted with another key.</summary>
    public static byte[]? SimpleDecrypt(byte[] encryptedMessage, byte[] key, int nonSecretPayloadLength = 0)
    {
        CheckKey(key);
        CheckEncrypted(encryptedMessage);
        var cipherTextStart = nonSecretPayloadLength + NonceBitSize / 8;
        // Without a payload, the ciphertext starts at 128 / 8 = 16, so anything below 16 + 16 = 32
        // bytes can't hold a nonce and a tag. Returning here also keeps the slices below within
        // the array.
        if (encryptedMessage.Length < cipherTextStart + MacBitSize / 8) return null;

        var payload = encryptedMessage[..nonSecretPayloadLength];
        var nonce = encryptedMessage[nonSecretPayloadLength..cipherTextStart];
        var cipherText = encryptedMessage[cipherTextStart..];
        try
        {
            return RunCipher(forEncryption: false, key, nonce, payload, cipherText);
        }
        catch (InvalidCipherTextException)
        {
            // The tag didn't match. GCM can't tell whether the content, the nonce, the payload or
            // the key differs, or whether the caller gave another payload length than at
            // encryption.
            return null;
        }
    }

    public static byte[] SimpleEncryptWithPassword(byte[] secretMessage, string password, byte[]? nonSecretPayload = null)
    {
        CheckPassword(password);
        CheckSecret(secretMessage);
        var salt = RandomBytes(SaltBitSize);
        // As part of the payload, the salt stays readable, which decryption needs to derive the
        // key, but is covered by the tag.
        byte[] payloadWithSalt = [.. nonSecretPayload ?? [], .. salt];
        return SimpleEncrypt(secretMessage, DeriveKey(password, salt), payloadWithSalt);
    }

    public static byte[]? SimpleDecryptWithPassword(byte[] encryptedMessage, string password, int nonSecretPayloadLength = 0)
    {
        CheckPassword(password);
        CheckEncrypted(encryptedMessage);
        var saltEnd = nonSecretPayloadLength + SaltBitSize / 8;
        // Without a whole salt no key can be derived, so this throws. A message that has its salt
        // but is too short for the nonce and tag gives null from SimpleDecrypt instead.
        if (encryptedMessage.Length < saltEnd) throw new ArgumentException("The message is too short.", nameof(encryptedMessage));

        // The salt directly follows the payload, and SimpleDecrypt treats it as a part of the payload.
        var salt = encryptedMessage[nonSecretPayloadLength..saltEnd];
        // Without a payload, saltEnd is 16: SimpleDecrypt then reads the nonce from 16 to 32 and
        // the ciphertext from 32 on.
        return SimpleDecrypt(encryptedMessage, DeriveKey(password, salt), nonSecretPayloadLength: saltEnd);
    }

    /// <param name="associatedData">Authenticated together with the input, but not encrypted.</param>
    private static byte[] RunCipher(bool forEncryption, byte[] key, byte[] nonce, byte[] associatedData, byte[] input)
    {
        var cipher = new GcmBlockCipher(new AesEngine());
        cipher.Init(forEncryption, new AeadParameters(new KeyParameter(key), MacBitSize, nonce, associatedData));
        // The output is 16 bytes longer than the input when encrypting, for the tag, and 16 bytes
        // shorter when decrypting.
        var output = new byte[cipher.GetOutputSize(input.Length)];
        var length = cipher.ProcessBytes(input, 0, input.Length, output, 0);
        // Writes the remaining bytes after those already produced. When decrypting, the tag is
        // only checked here, so the output must not be used before this call has succeeded.
        cipher.DoFinal(output, length);
        return output;
    }

    /// <summary>Converts each character of the password to one byte. Throws if a character is above 255.</summary>
    private static byte[] DeriveKey(string password, byte[] salt)
    {
        // Without the checked conversion, a character such as 'ā' (257) would be cut to 1, and
        // different passwords could give the same key. Now it throws an OverflowException.
        var bytes = Array.ConvertAll(password.ToCharArray(), letter => checked((byte)letter));
        return Rfc2898DeriveBytes.Pbkdf2(bytes, salt, Iterations, HashAlgorithmName.SHA1, KeyBitSize / 8);
    }

    private static byte[] RandomBytes(int bits)
    {
        var bytes = new byte[bits / 8];
        Random.NextBytes(bytes);
        return bytes;
    }

    private static byte[] EncodeUtf8(string secretMessage)
    {
        if (string.IsNullOrEmpty(secretMessage)) throw new ArgumentException("Secret Message Required!", nameof(secretMessage));
        return Encoding.UTF8.GetBytes(secretMessage);
    }

    private static byte[] DecodeBase64(string encryptedMessage)
    {
        if (string.IsNullOrWhiteSpace(encryptedMessage))
            throw new ArgumentException("Encrypted Message Required!", nameof(encryptedMessage));
        // Throws a FormatException if the text isn't Base64, so a damaged text can also end in an
        // exception instead of null.
        return Convert.FromBase64String(encryptedMessage);
    }

    private static string? DecodeUtf8(byte[]? message) => message == null ? null : Encoding.UTF8.GetString(message);

    private static void CheckKey(byte[] key)
    {
        if (key is not { Length: KeyBitSize / 8 }) throw new ArgumentException($"Key needs to be {KeyBitSize} bit!", nameof(key));
    }

    private static void CheckPassword(string password)
    {
        if (string.IsNullOrWhiteSpace(password) || password.Length < MinPasswordLength)
            throw new ArgumentException($"Must have a password of at least {MinPasswordLength} characters!", nameof(password));
    }

    private static void CheckSecret(byte[] secretMessage)
    {
        if (secretMessage is not { Length: > 0 }) throw new ArgumentException("Secret Message Required!", nameof(secretMessage));
    }

    private static void CheckEncrypted(byte[] encryptedMessage)
    {
        if (encryptedMessage is not { Length: > 0 }) throw new ArgumentException("Encrypted Message Required!", nameof(encryptedMessage));
    }
}
